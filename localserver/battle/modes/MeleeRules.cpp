// Each player fights alone: the most points win when the time is over. Players get them for kills, and for staying in
// the circle.
#include "localserver/battle/Battle.h"

#include <algorithm>
#include <memory>
#include <set>
#include <tuple>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

constexpr std::uint32_t kForKill = 10, kForSecond = 1;
constexpr float kRadius = 25;  // metres of the circle around the map's first flag

void Earn(Battle& battle, Seat& who, std::uint32_t points) {
  who.points += points;
  battle.ToAll(TSM_SYNC_SCUFFLE_SCORE{.RemoteID = who.id, .score = who.points});
}

std::uint32_t Best(Battle& battle) {
  const auto worth = [](const Seat& seat) {
    return std::tuple(seat.points, seat.Stat(EBattleStatAtkKill), seat.Stat(EBattleStatAtkOut));
  };
  const Seat& best = *std::ranges::max_element(battle.Seats(), {}, worth);
  return worth(best) == std::tuple(0u, 0u, 0u) ? BattleResult::kNobody : best.camp;
}

}  // namespace

void MeleeRules(Battle& battle) {
  if (!battle.plan.IsMelee()) return;
  battle.OnDeath([&battle](Seat& dead, Seat& killer) {
    if (&dead != &killer) Earn(battle, killer, kForKill);
  });

  if (!battle.plan.map.flags.empty()) {  // shows the circle to all players
    const Place& at = battle.plan.map.flags.front();
    TCircle& circle = battle.rule.circles.emplace_back(TCircle{.r = kRadius, .needPoint = 1});
    circle.pos = PositionOf(at);
  }
  const auto inside = std::make_shared<std::set<std::uint32_t>>();
  battle.EachFrame([&battle, inside] {
    if (battle.FramesLeft() <= 0) return battle.End(Best(battle), EBattleWinReasonLadderScore);
    if (!battle.Fighting() || battle.Frame() % Battle::kFramesPerSecond || battle.plan.map.flags.empty()) return;
    for (Seat& seat : battle.Seats()) {
      const bool in = !seat.dead && Distance(seat.place, battle.plan.map.flags.front()) <= kRadius;
      if (in && inside->insert(seat.id).second)
        battle.ToAll(TSM_ENTER_SCUFFLE_CIRCLE{.remoteID = std::int32_t(seat.id)});
      if (!in && inside->erase(seat.id)) battle.ToAll(TSM_LEAVE_SCUFFLE_CIRCLE{.remoteID = std::int32_t(seat.id)});
      if (in) Earn(battle, seat, kForSecond);
    }
  });
  battle.OnJoin([&battle, inside](Seat& newcomer) {
    for (const Seat& seat : battle.Seats())
      battle.To(newcomer, TSM_SYNC_SCUFFLE_SCORE{.RemoteID = seat.id, .score = seat.points});
    for (const std::uint32_t id : *inside) battle.To(newcomer, TSM_ENTER_SCUFFLE_CIRCLE{.remoteID = std::int32_t(id)});
    // The others still know the points of the computer player whose place a late player has taken.
    if (!newcomer.Watches())
      battle.ToOthers(newcomer, TSM_SYNC_SCUFFLE_SCORE{.RemoteID = newcomer.id, .score = newcomer.points});
  });
}
