/*
 * Plays the mode in which everybody fights alone for points, from kills and from standing in a
 * circle, and checks the scores, the messages about them and the boxes. The tests start from the
 * plan of Melee(), let a TestBattle run and compare the points kept in a Seat with what the
 * clients were sent.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

BattlePlan Melee() {
  BattlePlan plan{
      .mode = EBattleMode::EBattleModeNormalScuffle, .matchMode = EMatchMode::EMatchModeNormalScuffle, .seconds = 60};
  plan.map.flags.push_back({.x = 200, .z = 200});
  // Four places at x = 0, 50, 100 and 150, enough for the four seats of the largest battle below.
  for (int i = 0; i < 4; ++i) plan.map.scattered.push_back({.x = 50 * float(i)});
  return plan;
}

}  // namespace

TEST(MeleeRules, ALatePlayerBeginsWithoutPoints) {
  TestBattle test(1, 2, Melee());
  test.Begin();
  test.battle->Kill(test.Seat(3), test.Seat(2));
  // The new player takes over seat 2 along with the 10 points of its kill. They are gone once the
  // client has loaded.
  Seat* const late = test.battle->Replace({.role = "late", .vehicle = {.HP = 9000}});
  ASSERT_EQ(late, &test.Seat(2));
  EXPECT_EQ(late->points, 10u);
  TestBattle::Player client;
  test.battle->Enter(*late, client);
  test.battle->Receive(*late, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
                       client);
  EXPECT_EQ(late->points, 0u);
  const auto shown = test[1].Last<TSM_SYNC_SCUFFLE_SCORE>();
  EXPECT_EQ(std::pair(shown.RemoteID, shown.score), std::pair(2u, 0u));
  // client was declared after test and is destroyed before it, so it has to leave while it still
  // exists.
  test.battle->Leave(*late, client);
}

TEST(MeleeRules, KillsAndTheCircleBringPointsAndTheBestOneWins) {
  TestBattle test(3, 1, Melee());
  test.Begin();
  EXPECT_EQ(test.Seat(4).place.x, 150) << "everybody begins somewhere else";

  EXPECT_GT(test.battle->Hurt(test.Seat(2), test.Seat(1), 100, eDamage_Normal), 0);
  test.battle->Kill(test.Seat(2), test.Seat(1));
  EXPECT_EQ(test[3].Last<TSM_SYNC_SCUFFLE_SCORE>().RemoteID, 1u);
  EXPECT_EQ(test[3].Last<TSM_SYNC_SCUFFLE_SCORE>().score, 10u);
  // A seat that is its own killer neither gains nor loses points.
  test.battle->Kill(test.Seat(1), test.Seat(1));  // drowned in the river
  EXPECT_EQ(test.Seat(1).points, 10u);

  // About 14 from the middle of the circle at 200, 200, which is near enough to get one point a
  // second.
  test.Seat(3).place = {.x = 210, .z = 190};
  test.Live(12);
  EXPECT_EQ(test[1].Last<TSM_ENTER_SCUFFLE_CIRCLE>().remoteID, 3);
  EXPECT_NEAR(int(test.Seat(3).points), 12, 1);
  test.Seat(3).place = {};
  test.Live(2);
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_LOGIC, SM_LEAVE_SCUFFLE_CIRCLE), 1);

  // Goes past the 60 seconds of the plan. Seat 3 wins with about 12 points against the 10 of seat
  // 1.
  test.Live(60);
  const auto report = test[1].Last<TSM_BATTLE_REPORT>();
  EXPECT_EQ(report.winnerCamp, test.Seat(3).camp);
  EXPECT_EQ(report.reports[2].mvp, 1u);
  EXPECT_EQ(report.reports[2].scuffle_score, test.Seat(3).points);
}

TEST(MeleeRules, OnlyThereBoxesAreDropped) {
  UseTables();
  for (const bool melee : {true, false}) {
    BattlePlan plan = melee ? Melee() : BattlePlan();
    // Melee() allows only 60 seconds, and the battle must still be running after 250.
    plan.seconds = 600;
    TestBattle test(1, 1, plan);
    test.Begin();
    test.Live(250);  // each lies there for 90 s
    EXPECT_EQ(test.battle->Traps().size(), melee ? 2u : 0u);
  }
}
