/*
 * Compares the player's Medals, which serve as fuel, with the cost of a mode, and offers more when
 * they fall short.
 */
#include "match/MatchFuel.h"

#include "core/state/GlobalDatas.h"
#include "rules/battle/ModeFuel.h"
#include "state/match/MatchDatas.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class BuyEnergyUILogic;

bool MatchFuel::IsEnough(const StdTeamMode& mode) {
  // Having exactly the cost is enough: 10 of 10 passes.
  return !ModeFuel::IsNeeded(mode) || std::int64_t(GlobalDatas::Datas().Medals) >= ModeFuel::CostOf(mode);
}

bool MatchFuel::Need(const StdTeamMode& mode) {
  if (IsEnough(mode)) return true;
  UIHelper::ShowDialog({.Desc = L("ID_Insufficient_fuel"),
                        .OKStr = L("ID_OK"),
                        .OKCallback =
                            [] {
                              // Before the server has sent the fuel information, OK opens nothing.
                              if (MatchDatas::Ins().fuelInfo) UISubsystem::PushUIPlugin<BuyEnergyUILogic>();
                            },
                        .CancelStr = L("ID_Cancel")});
  // False even if the player goes on to buy fuel; they have to start again afterwards.
  return false;
}
