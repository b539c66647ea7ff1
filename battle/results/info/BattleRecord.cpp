#include "battle/results/info/BattleRecord.h"

#include "base/Format.h"
#include "battle/arena/KillList.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/TimeText.h"
#include "engine/ui/markup.h"
#include "resources/looks/Ink.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t kHelpers = 2;  // named in one line

std::string NameOf(const VehicleBase& vehicle) {
  const bool friendly = vehicle.ArenaCamp == int(ArenaMatch::Ins().ArenaSelfCamp);
  return engine::InColor(NameInKills(vehicle), UICommonUtil::Ink(friendly ? "own" : "foe"));
}

// As on the battle's clock.
std::string Now() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return GameUtil::FormatTimerToStringClockFixed(arena ? arena->GetGameTime() : 0);
}

}  // namespace

void BattleRecord::Begin(const std::string& battle) {
  if (std::exchange(mBattle, battle) != battle || battle.empty()) mLines.clear();
  const auto subscribe = [this](auto& event, auto method) {
    event -= {this, method};
    event += {this, method};
  };
  subscribe(BattleEvents::Ins().died, &BattleRecord::OnDeath);
  subscribe(BattleEvents::Ins().streak, &BattleRecord::OnStreak);
}

void BattleRecord::OnDeath(const BattleEvents::Death& death) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!death.vehicle || !arena || !ListsKills()) return;
  const std::string victim = NameOf(*death.vehicle);
  if (!death.killer || death.killer == death.vehicle) {
    mLines.push_back(Format("{0}   {1}", Now(), Format(L("ID_Kill_Self"), victim)));
    return;
  }
  std::string helpers;
  const auto& ids = death.record.AssistId;
  for (std::size_t i = 0; i < std::min(ids.size(), kHelpers); ++i)
    if (const Ref<VehicleBase> helper = arena->GetVehicle(int(ids[i]))) AppendAnd(helpers, NameOf(*helper));
  if (!helpers.empty()) helpers = "   " + Format(L("ID_DeadDetailAssist"), helpers);
  mLines.push_back(Format("{0}   {1}{2}", Now(), Format(L("ID_KILL"), NameOf(*death.killer), victim), helpers));
}

// Added to the last line if that is about the same player, so that there is room for other lines. Other servers may
// announce the streak before the death.
void BattleRecord::OnStreak(const BattleEvents::Streak& streak) {
  constexpr const char* kTexts[] = {"", "", "ID_First_Kill", "ID_Double_kill", "ID_Triple_Kill"};
  const auto effect = std::size_t(streak.effect);
  if (!ListsKills() || !streak.vehicle || effect >= std::size(kTexts) || !*kTexts[effect]) return;
  const std::string name = NameOf(*streak.vehicle);
  if (!mLines.empty() && mLines.back().find(name) != std::string::npos)
    mLines.back() += Format("   ({0})", L(kTexts[effect]));
  else
    mLines.push_back(Format("{0}   {1} ({2})", Now(), name, L(kTexts[effect])));
}
