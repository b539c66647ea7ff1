/*
 * Turns the battle's events into the lines of a kill list. Begin subscribes to deaths and streaks,
 * whose handlers store a Line each or complete the last one, and Lines makes texts of them when
 * asked. Names and camps are copied at the event, so a line outlives its vehicles, while colors
 * and translations are chosen anew at each call. Every stored line has a victim, a killer or both,
 * and Lines relies on that.
 */
#include "battle/results/info/BattleRecord.h"

#include "base/Format.h"
#include "battle/arena/KillList.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/TimeText.h"
#include "engine/ui/markup.h"
#include "resources/looks/Ink.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t kHelpers = 2;  // named in one line

// As on the battle's clock.
std::string Now() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return GameUtil::FormatTimerToStringClockFixed(arena ? arena->GetGameTime() : 0);
}

}  // namespace

BattleRecord::Name BattleRecord::NameOf(const VehicleBase& vehicle) {
  return {NameInKills(vehicle), vehicle.ArenaCamp};
}

void BattleRecord::Begin(const std::string& battle) {
  // exchange stores the new id and returns the old one. The same id again keeps the lines, another
  // one clears them, and an empty id clears them even if the last was empty, too.
  if (std::exchange(mBattle, battle) != battle || battle.empty()) mLines.clear();
  const auto subscribe = [this](auto& event, auto method) {
    // Begin runs more than once on the same object. Without the removal first, each death would be
    // listed twice after the second call.
    event -= {this, method};
    event += {this, method};
  };
  subscribe(BattleEvents::Ins().died, &BattleRecord::OnDeath);
  subscribe(BattleEvents::Ins().streak, &BattleRecord::OnStreak);
}

void BattleRecord::OnDeath(const BattleEvents::Death& death) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!death.vehicle || !arena || !ListsKills()) return;
  Line& line = mLines.emplace_back(Line{.time = Now(), .victim = NameOf(*death.vehicle)});
  // The line stays with a victim only, which Lines words as a player's own doing.
  if (!death.killer || death.killer == death.vehicle) return;
  line.killer = NameOf(*death.killer);
  const auto& ids = death.record.AssistId;
  // Only the first two ids are looked at. If one of those vehicles is not found, no third helper
  // moves up.
  for (std::size_t i = 0; i < std::min(ids.size(), kHelpers); ++i)
    if (const Ref<VehicleBase> helper = arena->GetVehicle(int(ids[i]))) line.helpers.push_back(NameOf(*helper));
}

// Added to the last line if that is about the same player, so that there is room for other lines. Other servers may
// announce the streak before the death.
void BattleRecord::OnStreak(const BattleEvents::Streak& streak) {
  // The effect is the index: 3 is a double kill. The empty texts at 0 and 1 make no line, nor does
  // a value beyond the table.
  constexpr const char* kTexts[] = {"", "", "ID_First_Kill", "ID_Double_kill", "ID_Triple_Kill"};
  const auto effect = std::size_t(streak.effect);
  if (!ListsKills() || !streak.vehicle || effect >= std::size(kTexts) || !*kTexts[effect]) return;
  const Name name = NameOf(*streak.vehicle);
  // Text and camp must both match. A last line without a killer never matches, so the streak gets
  // a line of its own with no victim.
  if (mLines.empty() || mLines.back().killer != name) mLines.push_back({.time = Now(), .killer = name});
  mLines.back().streak = kTexts[effect];
}

std::vector<std::string> BattleRecord::Lines() const {
  const Ref<VehicleBase> followed = VehicleLocalPlayer::GetVehicle();
  const auto colored = [&](const Name& name) {
    // While no vehicle is followed, all names get the foe's ink.
    const bool friendly = followed && followed->ArenaCamp == name.camp;
    return engine::InColor(name.text, UICommonUtil::Ink(friendly ? "own" : "foe"));
  };
  std::vector<std::string> texts;
  for (const Line& line : mLines) {
    // The victim is tested first, because a line without one has only its killer to show.
    std::string what = !line.victim   ? colored(*line.killer)
                       : !line.killer ? Format(L("ID_Kill_Self"), colored(*line.victim))
                                      : Format(L("ID_KILL"), colored(*line.killer), colored(*line.victim));
    std::string helpers;
    for (const Name& helper : line.helpers) AppendAnd(helpers, colored(helper));
    if (!helpers.empty()) what += "   " + Format(L("ID_DeadDetailAssist"), helpers);
    if (line.streak) what += Format("   ({0})", L(line.streak));
    texts.push_back(line.time + "   " + what);
  }
  return texts;
}
