// Standby vehicles: the next one takes over when the player's vehicle is destroyed.
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

// One player with three vehicles against one enemy.
struct ThreeVehicles : TestBattle {
  // The base gets no players or opponents of its own, since the plan lists both seats. That is why
  // the client of seat 1 is added by hand, before Begin() needs it. The tables are loaded inside
  // the lambda, which runs before the base is built.
  ThreeVehicles()
      : TestBattle(0, 0, [] {
          UseTables();
          BattlePlan plan{.mode = EBattleMode::EBattleModeClimbingTower, .seconds = 300, .floor = 1};
          // Nobody can pay for a return, so only the standby vehicles bring the player back.
          plan.buyReturn = [](const std::string&) { return false; };
          plan.seats = {{.role = "role1", .vehicle = {.StdVehicleID = kKestrel, .HP = 9000}},
                        {.camp = 1, .vehicle = {.StdVehicleID = kKestrel, .HP = 9000}}};
          plan.seats[0].standby = {{2, {.StdVehicleID = kBulwark, .HP = 7000}},
                                   {3, {.StdVehicleID = kPlover, .HP = 5000}}};
          return plan;
        }()) {
    clients.emplace_back();
    Begin();
  }
  void Destroy() { battle->Kill(Seat(1), Seat(2)); }
  // Counts how often the player's game was told of a change of vehicle.
  int Changes() {
    return (*this)[1].Count(TSM_SELECT_NET_VEHICLE::kRecord.cmdType, TSM_SELECT_NET_VEHICLE::kRecord.cmd);
  }
};

}  // namespace

TEST(TowerRules, TwoVehiclesAreLostAndTheThirdWins) {
  ThreeVehicles fight;
  // Away from the start, so that the check of x below shows that the place was kept.
  fight.Seat(1).place = {.x = 30, .z = 7};
  fight.Destroy();
  const auto death = fight[1].Last<TSM_DIE>();
  EXPECT_EQ(death.reliveCountDown, 3u);
  EXPECT_EQ(death.remainImmReliveCount, 0u) << "there is nothing to pay for";
  // One second more than the countdown of 3.
  fight.Live(4);
  const auto second = fight[1].Last<TSM_SELECT_NET_VEHICLE>();
  EXPECT_EQ(second.vehicle->StdVehicleID, kBulwark);
  // The seat keeps its id; only the vehicle in it is another one.
  EXPECT_EQ(second.vehicle->RemoteID, 1u);
  EXPECT_EQ(second.vehicle->HP, 7000u);
  EXPECT_EQ(second.vehicle->x, 30) << "where the first one was destroyed";
  EXPECT_FALSE(fight.Seat(1).dead);

  fight.Destroy();  // disconnected when the third vehicle takes over
  fight.battle->Leave(fight.Seat(1), fight[1]);
  fight.Run(4);
  // Still the one change from before: nobody was there to be told of the third vehicle. It arrives
  // with the loading instead, as the player's own.
  EXPECT_EQ(fight.Changes(), 1);
  EXPECT_TRUE(fight.battle->Running());
  fight.Load(1);
  EXPECT_EQ(fight[1].Last<TSM_NEW_LOCAL_PLAYER>().vehicle->StdVehicleID, kPlover);
  fight.Say(1, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE));
  fight.battle->Kill(fight.Seat(2), fight.Seat(1));
  fight.Live(1);
  EXPECT_TRUE(fight[1].Last<TSM_CLIMB_TOWER_REPORT>().success);
}

TEST(TowerRules, AfterTheLastVehicleTheFloorIsLost) {
  ThreeVehicles fight;
  for (int vehicle = 0; vehicle < 3; ++vehicle) {
    EXPECT_TRUE(fight.battle->Running());
    fight.Destroy();
    // The first two times, 4 s bring the next vehicle. After the third there is none left, and 11
    // s are enough for the floor to end.
    fight.Live(vehicle < 2 ? 4 : 11);
  }
  EXPECT_FALSE(fight[1].Last<TSM_CLIMB_TOWER_REPORT>().success);
}

// Destroy all enemies, survive, protect somebody until all enemies are destroyed or for a time, destroy the leader.
TEST(TowerRules, EachFloorHasItsTask) {
  // These are ids of seats. Seats 1 and 3 are on one side, 2 and 4 on the other, which is why
  // floor 1 is won with seat 3 still standing.
  constexpr std::uint32_t kNone = 0, kFriend = 3, kLeader = 4;
  enum End { kWon, kLost, kGoesOn };
  struct Case {
    std::uint32_t floor, target;
    std::vector<int> destroyed;
    End end;
  };
  // Floors 2 and 4 go on after both enemies are destroyed, because only time wins them, and just 1
  // of 900 s has passed. Floor 5 is won by seat 4 alone, while seat 2 still fights.
  for (const Case& one : {Case{1, kNone, {2}, kGoesOn},
                          {1, kNone, {2, 4}, kWon},
                          {2, kNone, {2, 4}, kGoesOn},
                          {3, kFriend, {2, 4}, kWon},
                          {3, kFriend, {3}, kLost},
                          {4, kFriend, {2, 4}, kGoesOn},
                          {4, kFriend, {3}, kLost},
                          {5, kLeader, {2}, kGoesOn},
                          {5, kLeader, {4}, kWon}}) {
    UseTables();
    TestBattle fight(
        1, 3,
        {.mode = EBattleMode::EBattleModeClimbingTower, .seconds = 900, .target = one.target, .floor = one.floor});
    fight.Begin();
    for (const int id : one.destroyed) fight.battle->Kill(fight.Seat(id), fight.Seat(1));
    fight.Live(1);
    EXPECT_EQ(fight.battle->Over(), one.end != kGoesOn) << one.floor;
    // While the floor goes on there is no result to compare.
    if (one.end != kGoesOn) EXPECT_EQ(fight[1].Last<TSM_CLIMB_TOWER_REPORT>().success, one.end == kWon) << one.floor;
  }
}
