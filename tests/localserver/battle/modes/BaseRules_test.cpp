/*
 * Plays short battles in EBattleModePVPDefendAthena to check score and winner, then checks the two
 * building seats that MakeBases adds to a plan. The battle tests change a running Battle through
 * Hurt, Kill and Live and read the outcome from the last TSM_BATTLE_REPORT sent to player 1. The
 * plan tests start no battle: they fill twenty seats first, so that MakeBases, which needs the
 * kept world's lobby, puts its buildings at indexes 20 and 21.
 */
#include "localserver/battle/modes/Bases.h"

#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/VehicleOf.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/KeptWorld.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

// Players 1 and 2 are enemies. Seat 3 is the building of player 1, seat 4 that of player 2.
struct Bases : TestBattle {
  Bases() : TestBattle(2, 2, {.mode = EBattleMode::EBattleModePVPDefendAthena, .seconds = 60}) { Begin(); }
  TSM_BATTLE_REPORT Report() { return (*this)[1].Last<TSM_BATTLE_REPORT>(); }
};

}  // namespace

TEST(BaseRules, DestroyingTheEnemyBuildingWins) {
  Bases fight;
  // Damage to a player's vehicle, and even its loss, must leave the score of the other camp at 0.
  fight.battle->Hurt(fight.Seat(1), fight.Seat(2), 4500, eDamage_Normal);
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  EXPECT_EQ(fight.battle->ScoreOf(1), 0u) << "only buildings count";
  // The score is the share of the enemy building that was shot away, in percent: 4500 of its 9000
  // hit points give 50.
  fight.battle->Hurt(fight.Seat(4), fight.Seat(1), 4500, eDamage_Normal);
  EXPECT_EQ(fight.battle->ScoreOf(0), 50u);
  EXPECT_FALSE(fight.battle->Over());
  fight.battle->Hurt(fight.Seat(3), fight.Seat(2), 9000, eDamage_Normal);
  EXPECT_EQ(fight.Report().winnerCamp, 1u);
  EXPECT_EQ(fight.battle->ScoreOf(1), 100u);
}

TEST(BaseRules, AfterTheTimeTheWorseDamagedBuildingHasLost) {
  Bases fight;
  fight.battle->Hurt(fight.Seat(4), fight.Seat(1), 900, eDamage_Normal);
  // Two seconds more than the battle's 60, so that the time surely ends it. Camp 0 leads only
  // through the 900 points of damage to seat 4.
  fight.Live(62);
  EXPECT_EQ(fight.Report().winnerCamp, 0u);
}

TEST_F(KeptWorld, BothSidesHaveABuildingAndAttackers) {
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModePVPDefendAthena),
                  .mode = EBattleMode::EBattleModePVPDefendAthena,
                  .matchMode = EMatchMode::EMatchModePVPDefend};
  // Camps alternate, so each gets ten seats, and only the first seat has a role and thus a player.
  for (std::uint32_t i = 0; i < 20; ++i)
    plan.seats.push_back({.role = i ? "" : "1", .camp = i % 2, .vehicle = VehicleOf(110024)});
  MakeBases(world->lobby, plan, 9);
  ASSERT_EQ(plan.seats.size(), 22u);
  for (const std::uint32_t camp : {0u, 1u}) {
    // For camp 0 these are the indexes 20 and 21, for camp 1 they are 21 and 20.
    const SeatPlan &own = plan.seats[20 + camp], &other = plan.seats[21 - camp];
    EXPECT_EQ(own.camp, camp);
    EXPECT_TRUE(own.vehicle.PlayerName.empty()) << "it has no player";
    // The building must withstand more than five vehicles' worth of hit points, which is half of
    // what its camp's ten have together.
    EXPECT_GT(own.vehicle.HP, 10 * plan.seats[1].vehicle.HP / 2);
    const Place& born = plan.BornOf(camp).front();
    EXPECT_LT(Distance(born, *own.place), Distance(born, *other.place));
    // More than three means that at least four seats of each camp have to go for the building.
    EXPECT_GT(
        std::ranges::count_if(
            plan.seats, [&](const SeatPlan& seat) { return seat.camp == camp && seat.vehicle.AIkismit == "siege"; }),
        3);
  }
}

TEST_F(KeptWorld, BothBuildingsAreEquallyStrongAndFarFromTheirSide) {
  constexpr EBattleMode kMode = EBattleMode::EBattleModePVPDefendAthena;
  for (const BattleMap& map : BattleMaps::All()) {
    if (std::ranges::find(map.modes, kMode) == map.modes.end()) continue;
    SCOPED_TRACE(map.scene);
    BattlePlan plan{.map = map, .mode = kMode, .matchMode = EMatchMode::EMatchModePVPDefend};
    for (std::uint32_t i = 0; i < 20; ++i) plan.seats.push_back({.camp = i % 2, .vehicle = VehicleOf(110024)});
    MakeBases(world->lobby, plan, 9);
    const SeatPlan &first = plan.seats[20], &second = plan.seats[21];
    EXPECT_EQ(first.vehicle.HP, second.vehicle.HP);
    // The two distances may differ by up to 10, since the places on a map need not mirror each
    // other exactly.
    EXPECT_NEAR(Distance(plan.BornOf(0).front(), *first.place), Distance(plan.BornOf(1).front(), *second.place), 10);
  }
}
