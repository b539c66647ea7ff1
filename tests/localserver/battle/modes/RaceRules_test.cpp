/*
 * Takes racers through the gates of a track and checks progress, ranking, the end of the race and
 * the return of destroyed vehicles. Vehicles are put straight onto the gates, so a lap takes
 * players next to no battle time. A player's gate needs both a report from their game and the
 * vehicle being seen there, while the server's own racers only have to be there. Two laps finish
 * the race, and the first finisher starts a countdown for the others. Results are mostly read from
 * the messages that the clients receive.
 */
#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/modes/Race.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;
using namespace localserver;

namespace {

// Moves players from gate to gate.
struct RaceTest : Race {
  int Gates() { return int(battle.battle->plan.map.gates.size()); }
  // The place is set before the report, since a gate doesn't count until the vehicle has been
  // there. DriveLap() leaves `lap` at 0 in the second lap too, and the race is still finished: the
  // server counts laps by itself.
  void Pass(int id, int gate, std::uint32_t lap = 0) {
    const std::string name = "CheckPoint_" + std::to_string(gate);
    battle.Seat(id).place = battle.battle->plan.map.gates.at(name);
    battle.Say(id, TCM_RACE_PROGRESS{.pointId = name, .circle = lap});
  }
  void DriveLap(int id) {
    for (int gate = 1; gate <= Gates(); ++gate) Pass(id, gate);
  }
};

}  // namespace

TEST_F(RaceTest, SendsProgressToTheOtherRacers) {
  battle.Seat(1).place = battle.battle->plan.map.gates.at("CheckPoint_1");
  battle.Run(0.5);
  EXPECT_EQ(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_RACE_PROGRESS), 0) << "their game has to see it";
  Pass(1, 1);
  Pass(1, 2);
  // Gate names come back in lower case, however the report spelled them.
  EXPECT_EQ(battle[2].Last<TSM_RACE_PROGRESS>().pointId, "checkpoint_2");
  EXPECT_EQ(battle[1].Count(CMD_TYPE_ARENA_LOGIC, SM_RACE_PROGRESS), 0) << "they know it, and may be further by now";

  // None of the next five requests may reach player 2, so the number of their messages has to stay
  // the same.
  const std::size_t message = battle[2].received.size();
  Pass(1, 9);  // a gate out of order
  // The vehicle does stand at gate 9 after Pass(), so only the order speaks against it: gate 3
  // would be next.
  battle.Say(1, TCM_RACE_PROGRESS{.pointId = "checkpoint_9", .circle = 0});
  battle.Say(1, TCM_RACE_NIXING{.pointid = "no such point"});
  battle.Say(1, TCM_RACE_NIXING{.pointid = "checkpoint_3"});  // not passed yet
  battle.Say(1, TCM_RACE_NIXING{.pointid = "checkpoint_1"});  // far away
  EXPECT_EQ(battle[2].received.size(), message);
  battle.Seat(1).place = battle.battle->plan.map.gates.at("CheckPoint_2");
  battle.Say(1, TCM_RACE_NIXING{.pointid = "checkpoint_2"});
  EXPECT_EQ(battle[2].Last<TSM_RACE_NIXING>().remoteId, 1u);
}

// On a bad connection, a gate is reported long before the vehicle is seen there.
TEST_F(RaceTest, GatesCountOnceTheVehicleHasBeenSeenThere) {
  Pass(1, 1);
  const auto last = [&] { return battle[2].Last<TSM_RACE_PROGRESS>().pointId; };
  // A negative `beyond` is a place before the gate, a positive one is past it.
  const auto place = [&](int gate, float beyond) {
    return Ahead(battle.battle->plan.map.gates.at("CheckPoint_" + std::to_string(gate)), beyond);
  };
  battle.Seat(1).place = place(2, -30);
  battle.Run(0.5);
  // Both reports come 30 metres before gate 2. They aren't lost: each one waits until the vehicle
  // has passed its gate, without being sent again.
  for (const char* gate : {"CheckPoint_2", "CheckPoint_3"}) battle.Say(1, TCM_RACE_PROGRESS{.pointId = gate});
  battle.Run(0.5);
  battle.Seat(1).place = place(2, -25);
  battle.Run(0.5);
  EXPECT_EQ(last(), "checkpoint_1");
  // From 25 metres before the gate to 10 behind it: gate 2 now counts, and the report for gate 3
  // goes on waiting.
  battle.Seat(1).place = place(2, 10);
  battle.Run(0.5);
  EXPECT_EQ(last(), "checkpoint_2");
  battle.Seat(1).place = place(3, 10);
  battle.Run(0.5);
  EXPECT_EQ(last(), "checkpoint_3");
}

// A modified game drove straight to the other end of the course, asked to be put back to the last gate, and had passed
// all gates on this way.
TEST_F(RaceTest, NoGateCountsWhileTheServerMovesAVehicle) {
  Pass(1, 1);
  battle.Seat(1).place = battle.battle->plan.map.gates.at("CheckPoint_10");
  battle.Run(0.5);
  battle.battle->PutBack(battle.Seat(1));
  // The reports are in the right order and the vehicle did move from gate 10 back to gate 1, so
  // they would count if the server's own move were taken for driving.
  for (int gate = 2; gate <= 10; ++gate)
    battle.Say(1, TCM_RACE_PROGRESS{.pointId = "CheckPoint_" + std::to_string(gate)});
  battle.Run(0.5);
  EXPECT_EQ(battle[2].Last<TSM_RACE_PROGRESS>().pointId, "checkpoint_1");
}

TEST_F(RaceTest, NobodyPassesAGateBeforeTheStart) {
  // The fixture's battle has already begun, so this needs one of its own. Both players load and
  // get ready, but only 0.7 s pass in all, and the start is still to come.
  TestBattle early(2, 0, Plan());
  for (const int id : {1, 2}) early.Load(id);
  for (const int id : {1, 2})
    early.Say(id, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE));
  early.Run(0.5);
  early.Seat(1).place = early.battle->plan.map.gates.at("CheckPoint_1");
  early.Say(1, TCM_RACE_PROGRESS{.pointId = "CheckPoint_1"});
  early.Run(0.2);
  EXPECT_EQ(early[2].Count(CMD_TYPE_ARENA_LOGIC, SM_RACE_PROGRESS), 0);
}

TEST_F(RaceTest, IsDrivenWithoutTheVehiclesAbilities) {
  BattlePlan plan = Plan();
  plan.seats.emplace_back().vehicle.skills = {{.instID = 201, .type = 1}};
  // The skills are gone as soon as the battle is built from its plan; it doesn't have to begin.
  EXPECT_TRUE(localserver::Battle("race", plan, 1).Seats().front().vehicle.skills.empty());
}

// Their tank also has machine guns and mines.
TEST_F(RaceTest, PlayersOnlyFireTheirFirstWeaponUntilTheFinish) {
  battle.Seat(1).vehicle = VehicleOf(110024);
  const auto fires = [&](std::uint32_t slot) {
    // Earlier messages are dropped, so the count shows whether this one shot reached player 2.
    battle.Forget();
    battle.Show(1, slot, {});
    return battle[2].Count(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::SM_SKILLCAST_ACTION) > 0;
  };
  EXPECT_FALSE(fires(2));
  EXPECT_TRUE(fires(1));
  battle.Say(1, TCM_PLACE_MINE{.weaponSlotIndex = 4});
  EXPECT_EQ(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_NEW_TRAP), 0);
  battle.Live(20);  // it is loaded again
  // Any time other than 0 means that the player has finished, and then even the first weapon is
  // silent.
  battle.Seat(1).raceTime = 1;
  EXPECT_FALSE(fires(1));
}

TEST_F(RaceTest, EndsForAllSomeTimeAfterTheFirst) {
  battle.Live(20);
  for (int lap = 0; lap < 2; ++lap) DriveLap(2);
  const auto complete = battle[1].Last<TSM_RACE_PLAYER_COMPLETE>();
  EXPECT_EQ(complete.remoteId, 2u);
  // The 20 s before the laps, in milliseconds; the laps themselves add almost nothing.
  EXPECT_NEAR(complete.usedTime, 20000, 300);
  EXPECT_EQ(battle[3].Last<TSM_RACE_COUNTDOWN>().countdown, 45000u);

  // One lap only: player 3 is ahead of player 1, who has passed no gate, but doesn't finish.
  DriveLap(3);
  battle.Live(5);
  battle.Load(1);  // reconnects, and gets all players' progress
  battle.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
  EXPECT_EQ(battle[1].Last<TSM_RACE_STATUS>().playerStatus.at(2).circle, 1u);
  // 45000 less the 5 s since the finish is about 40000; a countdown that started anew for the
  // reconnected player would fail here.
  EXPECT_LT(battle[1].Last<TSM_RACE_COUNTDOWN>().countdown, 41000u);
  EXPECT_LE(battle[1].Last<TSM_BATTLE_START>().leftTime, 40u);  // not the whole race's

  // 5 + 42 = 47 s since the first finish, just more than the countdown of 45.
  battle.Live(42);
  ASSERT_TRUE(battle.battle->Over());
  const auto report = battle[1].Last<TSM_RACE_REPORT>();
  // Reports are in the order of the seats, not of the ranks, so player 1 is at index 0.
  const auto rank = [&](int id) { return report.reports.at(std::size_t(id - 1)).ranking; };
  EXPECT_EQ((std::vector{rank(1), rank(2), rank(3)}), (std::vector{3u, 1u, 2u}));
  EXPECT_TRUE(report.reports[1].missioncomplete);
  EXPECT_FALSE(report.reports[2].missioncomplete);
  EXPECT_EQ(report.reports[1].usedtime, complete.usedTime);
  EXPECT_EQ(battle[1].Count(CMD_TYPE_ARENA_LOGIC, SM_BATTLE_REPORT), 0);
}

TEST_F(RaceTest, WhoeverLeavesBehindTheFinishKeepsTheirResult) {
  // Read before Dismiss(), so that the comparison doesn't depend on what the seat holds
  // afterwards.
  const std::string finisher = battle.Seat(2).role;
  battle.Live(20);
  for (int lap = 0; lap < 2; ++lap) DriveLap(2);
  for (const int id : {2, 3}) battle.battle->Dismiss(battle.Seat(id));
  EXPECT_EQ(battle.Seat(2).earns, finisher);
  EXPECT_EQ(battle.Seat(3).earns, "");
}

TEST_F(RaceTest, DoesntWaitForThoseWhoHaveLeft) {
  battle.Live(20);
  for (int lap = 0; lap < 2; ++lap) DriveLap(2);
  for (const int id : {1, 3}) battle.battle->Dismiss(battle.Seat(id));
  // Far less than the 45 s countdown: with the finisher alone in the race, nobody is left to wait
  // for.
  battle.Live(8);
  EXPECT_TRUE(battle.battle->Over());
}

TEST_F(RaceTest, BringsTheDestroyedBackToTheirLastGate) {
  Pass(1, 1);
  Pass(1, 2);
  const Place gate = battle.Seat(1).place;
  // Away from the gate, so that coming back to life on the spot would be noticed.
  battle.Seat(1).place = {.x = 150, .z = 150};
  battle.battle->Kill(battle.Seat(1), battle.Seat(1));
  battle.Live(10);
  EXPECT_FALSE(battle.Seat(1).dead);
  EXPECT_LT(Distance(battle.Seat(1).place, gate), 8);
}

TEST(RaceOpponents, DriveFromGateToGate) {
  using PROTO_FRAME_SyncAction::SCPathMoveAction;
  TestBattle battle(1, 1, RaceTest::Plan());
  battle.Begin();
  const auto gate = [&](const char* name) { return battle.battle->plan.map.gates.at(name); };
  const auto goal = [&] {
    // Where the last path sent to the player leads first. Such a path must have arrived before
    // this is called, hence the 4 s below.
    return *battle[1].Last<SCPathMoveAction>().particulData->initOpList->oplist.front().DestPos;
  };
  battle.Live(4);
  EXPECT_NEAR(goal().x, gate("CheckPoint_1").x, 5);
  // Being there is enough for the server's racer; no report is sent for it.
  battle.Seat(2).place = gate("CheckPoint_1");
  battle.Run(0.5);
  EXPECT_EQ(battle[1].Last<TSM_RACE_PROGRESS>().guid, 2u);
  EXPECT_NEAR(goal().z, gate("CheckPoint_2").z, 5);
}

// A modified game could let its rivals stand.
TEST(RaceOpponents, AreLedByTheServerIfTheirGameDoesNothing) {
  TestBattle battle(1, 1, RaceTest::Plan());
  battle.Begin();
  const Place start = battle.Seat(2).place;
  // Nothing here reports a new place for the rival. It stands for the first 9 s, as its moves are
  // left to the player's game, and by 24 s the server has driven it more than 20 metres.
  battle.Live(9);
  EXPECT_EQ(Distance(battle.Seat(2).place, start), 0);
  battle.Live(15);
  EXPECT_GT(Distance(battle.Seat(2).place, start), 20);
}

namespace {

// How many gates there are until the finish, less `left`.
int GatesTo(TestBattle& battle, int left) { return 2 * int(battle.battle->plan.map.gates.size()) - left; }

// A player reports the gates; the server looks where its own racers are.
void Drive(TestBattle& battle, int id, int passed) {
  const auto& gates = battle.battle->plan.map.gates;
  for (int i = 0; i < passed; ++i) {
    // Gates count from 1 and begin again with each lap: with 10 gates, i = 9 is gate 10 and i = 10
    // is gate 1 of the second lap.
    const std::string gate = "CheckPoint_" + std::to_string(i % int(gates.size()) + 1);
    battle.Seat(id).place = gates.at(gate);
    // An empty role marks a racer of the server. Each of its gates takes a second of battle time,
    // so that it is seen there.
    if (battle.Seat(id).role.empty())
      battle.Live(1);
    else
      battle.Say(id, TCM_RACE_PROGRESS{.pointId = gate, .circle = 0});
  }
}

}  // namespace

// The race doesn't wait for them. Whoever was too slow for its time limit hasn't finished.
TEST(RaceOpponents, GetAnEstimatedTimeWithinTheLimit) {
  BattlePlan plan = RaceTest::Plan();
  plan.seconds = 60;
  TestBattle battle(1, 2, plan);
  battle.Begin();
  // Racer 2 lacks three gates when the player finishes, and its estimate stays below 60 s. Racer 3
  // has passed only two gates in that time, so its estimate lies beyond the limit.
  Drive(battle, 2, GatesTo(battle, 3));
  Drive(battle, 3, 2);
  Drive(battle, 1, GatesTo(battle, 0));
  battle.Live(8);
  const auto report = battle[1].Last<TSM_RACE_REPORT>().reports;
  ASSERT_EQ(report.size(), 3u);
  EXPECT_TRUE(report[1].missioncomplete);
  EXPECT_LT(report[1].usedtime, 60000u);
  EXPECT_FALSE(report[2].missioncomplete);
}

TEST(RaceOpponents, DontFinishBehindAPlayerWhoHasnt) {
  TestBattle battle(2, 2, RaceTest::Plan());
  battle.Begin();
  // The server's racers go first, because their gates take time that would otherwise run off the
  // countdown once player 1 has finished.
  Drive(battle, 3, GatesTo(battle, 2));
  Drive(battle, 4, GatesTo(battle, 6));
  Drive(battle, 2, GatesTo(battle, 4));
  Drive(battle, 1, GatesTo(battle, 0));
  // Player 2 never finishes, so the whole countdown of 45 s has to run out.
  battle.Live(60);
  const auto report = battle[1].Last<TSM_RACE_REPORT>().reports;
  ASSERT_EQ(report.size(), 4u);
  EXPECT_TRUE(report[2].missioncomplete) << "was ahead of the player";
  // Player 2 lacks four gates, racer 3 two and racer 4 six. Only racer 3 was ahead of player 2 and
  // is counted as finished, which leaves player 2 third.
  EXPECT_FALSE(report[1].missioncomplete || report[3].missioncomplete);
  EXPECT_EQ(report[1].ranking, 3u);
}
