#include "match/MatchFuel.h"

#include "core/state/GlobalDatas.h"
#include "state/match/MatchDatas.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <iterator>

class BuyEnergyUILogic;

namespace {
// Only these modes have prices of their own, for each difficulty. The others cost what their card says.
bool HasOwnPrice(const StdTeamMode& mode) {
  constexpr EMatchMode kModes[] = {EMatchMode::EMatchModePVEEscort, EMatchMode::EMatchModePVEDefend,
                                   EMatchMode::EMatchModeNormalScuffle, EMatchMode::EMatchModeInfinite};
  return std::ranges::find(kModes, EMatchMode(mode.battle_mode)) != std::end(kModes);
}
}  // namespace

std::int64_t MatchFuel::CostOf(const StdTeamMode& mode) {
  if (HasOwnPrice(mode)) return mode.Cost_Energy;
  const auto* card = GetMetaData<StdRoomMatchMode>(mode.battle_mode);
  return card ? card->cost_energy : 0;
}

bool MatchFuel::IsEnough(const StdTeamMode& mode) {
  return !HasOwnPrice(mode) || std::int64_t(GlobalDatas::Datas().Medals) >= mode.Cost_Energy;
}

bool MatchFuel::Need(const StdTeamMode& mode) {
  if (IsEnough(mode)) return true;
  UIHelper::ShowDialog({.Desc = L("ID_Insufficient_fuel"),
                        .OKStr = L("ID_OK"),
                        .OKCallback =
                            [] {
                              if (MatchDatas::Ins().fuelInfo) UISubsystem::PushUIPlugin<BuyEnergyUILogic>();
                            },
                        .CancelStr = L("ID_Cancel")});
  return false;
}
