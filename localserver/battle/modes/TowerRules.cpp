// A floor of the tower. Its row defines which enemies to destroy, what to protect, or how long to survive.
#include "localserver/battle/modes/Mission.h"
#include "localserver/battle/modes/Tower.h"
#include "rules/battle/TowerTime.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

// Holds what is needed to judge a floor. The frame callback keeps its own copy, so the battle must
// outlive that callback. The target is looked up once, and is null if there is none.
struct Floor {
  Battle& battle;
  FloorTask task;
  int hold;  // s
  Seat* target;

  bool Won() const {
    const auto destroyed = [](const Seat& seat) { return seat.camp != kEnemyCamp || seat.dead; };
    // Negative during the countdown: with a countdown of 6, second 5 gives -1 and second 66 gives
    // 60.
    const int fought = battle.Frame() / Battle::kFramesPerSecond - battle.plan.countdown;
    if (task == FloorTask::HoldOut || task == FloorTask::ProtectForATime) return fought >= hold;
    return task == FloorTask::Leader ? target && target->dead : std::ranges::all_of(battle.Seats(), destroyed);
  }
  bool Lost() const {
    // Seats without a role are not players and never keep the battle going. A dead player counts
    // as gone only from the frame relivesAt on.
    const auto gone = [this](const Seat& seat) {
      return seat.role.empty() || (seat.dead && battle.Frame() >= seat.relivesAt);
    };
    // Only a target on the players' side loses the floor; the death of an enemy leader wins it.
    if (target && target->camp == kPlayersCamp && target->dead) return true;
    return battle.FramesLeft() == 0 || std::ranges::all_of(battle.Seats(), gone);
  }
  void Step() const {
    // Victory is tested first, so holding out until the very last frame wins although no frames
    // are left.
    if (Won()) return battle.End(0, EBattleWinReasonKillCount);
    if (Lost()) battle.End(1, EBattleWinReasonLadderKillAll);
  }
};

}  // namespace

void TowerRules(Battle& battle) {
  const auto* row = GetMetaData<StdClimbingTower>(battle.plan.floor);
  if (battle.plan.mode != EBattleMode::EBattleModeClimbingTower || !row) return;
  battle.relives = false;
  const Floor floor{battle, FloorTask(row->BattleUItype), TowerHoldTime(*row), battle.Find(battle.plan.target)};
  if (floor.task == FloorTask::Leader && floor.target) floor.target->vehicle.AIModelScale = kLeaderSize;
  battle.EachFrame([floor] { floor.Step(); });
  battle.OnJoin([&battle](Seat& newcomer) {
    if (battle.plan.target) battle.To(newcomer, TSM_SPECIAL_HP_TYPE{.remoteID = battle.plan.target});
  });
  battle.report = [&battle](const BattleResult& result) {
    // Side 0 is the players' side, as in Step.
    TSM_CLIMB_TOWER_REPORT message{.success = result.winner == 0, .usedTime = std::uint32_t(result.seconds)};
    message.reports = ReportsOf(battle, result);
    battle.ToAll(message);
  };
}
