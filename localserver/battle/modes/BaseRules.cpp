// Each side has a base. Destroying the enemy's wins; when the time is over, the side that has damaged it more.
#include "localserver/World.h"
#include "localserver/battle/Battle.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"

#include <algorithm>
#include <array>

namespace localserver {

// About half of the computer players attack the enemy's base, the others fight between the bases.
void MakeBases(Lobby& lobby, BattlePlan& plan, int rank) {
  plan.level = LevelOf(lobby, EMatchMode::EMatchModePVPDefend, 1);  // also if another mode has these rules
  plan.seconds = plan.level.seconds;
  MakeOpponents(plan, rank, lobby.Random, lobby.world.options.data);
  for (SeatPlan& seat : plan.seats)
    if (seat.vehicle.AIkismit == "attack" || seat.vehicle.AIkismit == "hunt") seat.vehicle.AIkismit = "siege";
  const std::array enemies{std::ranges::count(plan.seats, 1u, &SeatPlan::camp),
                           std::ranges::count(plan.seats, 0u, &SeatPlan::camp)};  // without the bases
  for (const std::uint32_t camp : {0u, 1u}) {
    SeatPlan base{.camp = camp, .vehicle = VehicleOf(plan.level.target), .place = plan.map.buildings[camp]};
    ScalePoints(base.vehicle, plan.level.targetPoints * int(enemies[camp]));
    base.vehicle.AIkismit = "stand";
    plan.seats.push_back(std::move(base));
  }
}

}  // namespace localserver

void BaseRules(localserver::Battle& battle) {
  using namespace localserver;
  if (battle.plan.mode != EBattleMode::EBattleModePVPDefendAthena) return;
  constexpr std::uint32_t kAll = 100;                               // percent
  constexpr auto kBaseDestroyed = BATTLEPROP::EBattleWinReason(7);  // a row of StdBattleNotice
  const auto isBase = [&battle](const Seat& seat) {
    return seat.role.empty() && seat.vehicle.StdVehicleID == battle.plan.level.target;
  };
  for (Seat& seat : battle.Seats())
    if (isBase(seat)) seat.returns = false;
  battle.rule.needScore = kAll;
  battle.OnHarmed([&battle, isBase](const Damage& damage) {
    const Seat& base = damage.target;
    if (!isBase(base)) return;
    const auto lost = std::uint32_t(std::int64_t(base.maxHp - base.hp) * kAll / std::max(1, base.maxHp));
    battle.Score(1 - base.camp, std::min(lost, kAll - 1));
  });
  battle.OnDeath([&battle, isBase](const Seat& dead, const Seat&) {
    if (!isBase(dead)) return;
    battle.Score(1 - dead.camp, kAll);
    battle.End(1 - dead.camp, kBaseDestroyed);
  });
  battle.EachFrame([&battle] {
    if (battle.FramesLeft() == 0) EndByScore(battle);
  });
}
