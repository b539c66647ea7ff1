// Checks the tables for the difficulty of missions and of the tower's floors.
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/battle/modes/Tower.h"
#include "rules/battle/PveVehicle.h"
#include "tables/rows_activity.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "tests/rig/KeptWorld.h"

using namespace localserver;

namespace {

struct MissionLevels : KeptWorld {
  // The players get the roles "100", "101" and so on. The map is one for escorts whatever the
  // mode, as the tests look only at seats and strength.
  BattlePlan Plan(EMatchMode mode, int players) const {
    BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModePVEEscort), .matchMode = mode};
    for (int i = 0; i < players; ++i)
      plan.seats.push_back({.role = std::to_string(100 + i), .vehicle = VehicleOf(110024)});
    return plan;
  }
};

}  // namespace

// With more players there are more enemies. The target to protect must have as many hit points for each enemy, or the
// easiest missions would become the hardest.
TEST_F(MissionLevels, TargetsWithstandTheirEnemies) {
  for (const StdTeamMode& row : GetMetaDataMap<StdTeamMode>()) {
    const auto mode = EMatchMode(row.battle_mode);
    if (!IsMission(mode) || mode == EMatchMode::EMatchModeInfinite) continue;
    // Hit points of the target for each enemy: first with one player, then with five.
    double each[2] = {};
    for (const int players : {1, 5}) {
      BattlePlan plan = Plan(mode, players);
      plan.difficulty = int(row.difficulty);
      MakeMission(world->lobby, plan, 5);
      // target counts seats from 1 and is 0 when there is none, hence the - 1 below.
      ASSERT_TRUE(plan.target);
      const auto role = EPVEVehicleType(plan.seats[plan.target - 1].vehicle.extendVehicleType);
      EXPECT_EQ(role == EPVEVehicleType::BeEscorts, mode == EMatchMode::EMatchModePVEEscort)
          << "nobody pushes the truck";
      const auto enemies = std::ranges::count(plan.seats, 1u, &SeatPlan::camp);
      each[players > 1] = double(plan.seats[plan.target - 1].vehicle.HP) / double(enemies);
    }
    // Allows a fiftieth of difference for rounding: if one player's target has 2000 for each
    // enemy, that of five players must have between 1960 and 2040.
    EXPECT_NEAR(each[0], each[1], each[0] / 50) << "mode " << row.mode_id;
  }
}

TEST_F(MissionLevels, FloorsHaveTheirEnemiesAndStayAsHardAsTheyWere) {
  for (const StdClimbingTower& floor : GetMetaDataMap<StdClimbingTower>()) {
    SCOPED_TRACE(floor.ID);
    // The sum of the enemies' hit points, for an ordinary player and for one whose vehicle has
    // twice as many. Both must be equal, so that a floor doesn't become harder as its player gets
    // stronger.
    std::uint32_t points[2] = {};
    for (const bool veteran : {false, true}) {
      BattlePlan plan = Plan(EMatchMode::EMatchModeClimbingTower, 1);
      if (veteran) plan.seats.front().vehicle.HP *= 2;
      MakeFloor(world->lobby, plan, floor);
      const auto task = FloorTask(floor.BattleUItype);
      const bool protects = task == FloorTask::Protect || task == FloorTask::ProtectForATime;
      // A leader to defeat is also a target, so it isn't only the floors with something to protect
      // that have one.
      EXPECT_EQ(plan.target != 0, protects || task == FloorTask::Leader);
      for (const SeatPlan& seat : plan.seats)
        if (seat.camp == 1) {
          points[veteran] += seat.vehicle.HP;
          EXPECT_FALSE(seat.vehicle.PlayerName.empty() || seat.vehicle.AIkismit.empty()) << "stands there, nameless";
        }
    }
    // Without this, a floor with no enemies at all would pass the comparison below as 0 and 0.
    EXPECT_GT(points[0], 0u);
    EXPECT_EQ(points[0], points[1]);
  }
}
