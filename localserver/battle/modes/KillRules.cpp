// The standard battle: the side with more kills wins, by reaching the target number or when the time is over. With the
// rules "kills" players respawn faster, and more kills are needed.
#include "localserver/battle/Battle.h"
#include "localserver/battle/Score.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

struct Kills {
  std::uint32_t of[2] = {}, deaths[2] = {};
  bool first = true;
  struct Streak {
    int count = 0, last = 0;  // last: frame of the last kill
  };
  std::map<std::uint32_t, Streak> streaks;
};
constexpr int kStreakFrames = 15 * Battle::kFramesPerSecond;  // from one kill to the next

EBattleEffect EffectOf(Kills& kills, Seat& killer, int frame) {
  Kills::Streak& streak = kills.streaks[killer.id];
  streak.count = streak.count > 0 && frame - streak.last <= kStreakFrames ? streak.count + 1 : 1;
  streak.last = frame;
  if (std::exchange(kills.first, false)) return EBattleEffectFirstKill;
  if (streak.count == 2) return EBattleEffectDoubleKill;
  return streak.count >= 3 ? EBattleEffectThreeKill : EBattleEffectKill;
}

}  // namespace

void KillRules(Battle& battle) {
  if (battle.plan.endless) return;
  const auto kills = std::make_shared<Kills>();
  const auto size = [&](std::uint32_t camp) { return std::ranges::count(battle.Seats(), camp, &Seat::camp); };
  using enum EBattleMode;
  const bool fastRespawn = battle.plan.mode == EBattleModeKillCount;
  constexpr int kSoon = 3;  // s
  if (fastRespawn) battle.reliveSeconds = std::min(battle.reliveSeconds, kSoon);
  // Kills for a victory: two or two and a half for each vehicle of a side. Duels in custom rooms last longer.
  const std::ptrdiff_t least = battle.plan.matchMode == EMatchMode::EMatchModeCustom ? 5 : 1;
  const auto needed = std::uint32_t(std::max(least, (std::max(size(0), size(1)) * (fastRespawn ? 5 : 4) + 1) / 2));
  const bool decides = battle.plan.mode == EBattleModeNormal || battle.plan.mode == EBattleModeKillCount ||
                       battle.plan.mode == EBattleModeArmyBattle;
  if (decides) battle.rule.needScore = needed;

  battle.OnDeath([&battle, kills, needed, decides](Seat& dead, Seat& killer) {
    const std::uint32_t camp = dead.camp % 2, other = 1 - camp;
    ++kills->deaths[camp];
    if (killer.camp != dead.camp) {
      ++kills->of[other];
      const EBattleEffect effect = EffectOf(*kills, killer, battle.Frame());
      const TSM_BATTLE_EFFECT message{.RemoteID = killer.id, .effectID = std::uint32_t(effect), .TargetID = dead.id};
      battle.ToAll(message);  // some players' kills have a banner
      if (effect == EBattleEffectFirstKill) battle.Count(killer, EBattleStatKillFirst);
      if (effect == EBattleEffectDoubleKill) battle.Count(killer, EBattleStatKillDouble);
      if (effect == EBattleEffectThreeKill) battle.Count(killer, EBattleStatKillThird);
    }
    for (const std::uint32_t side : {camp, other})
      battle.ToAll(TSM_BATTLE_KILL{.camp = side, .killCount = kills->of[side], .dieCount = kills->deaths[side]});
    if (!decides) return;
    battle.Score(other, kills->of[other]);
    if (kills->of[other] >= needed) battle.End(other, EBattleWinReasonKillCount);
  });
  battle.OnJoin([&battle, kills](Seat& newcomer) {
    for (const std::uint32_t side : {0, 1})
      battle.To(newcomer, TSM_BATTLE_KILL{.camp = side, .killCount = kills->of[side], .dieCount = kills->deaths[side]});
  });
  if (!decides) return;
  battle.EachFrame([&battle, kills] {
    if (battle.FramesLeft() > 0) return;
    const std::uint32_t byKills = HigherOf(kills->of[0], kills->of[1]);
    if (byKills != BattleResult::kNobody) return battle.End(byKills, EBattleWinReasonDefaultKillCount);
    battle.End(WinnerBy(battle, EBattleStatAtkOut), EBattleWinReasonDefaultAtkOut);
  });
}
