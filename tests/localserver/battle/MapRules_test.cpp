#include "localserver/battle/BattleMaps.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/WayGrid.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

// Felled trees count for a title and for tasks, and hide vehicles while they stand, so they need a rate limit.
TEST(MapRules, FelledTreesAreRateLimited) {
  TestBattle battle(2);
  battle.Begin();
  for (std::uint32_t tree = 1; tree <= 150; ++tree) {
    TCM_MAPOBJ_UPDATE fell;
    TMapObj& object = fell.obj.Make();
    object = {.type = EMapObj_Tree, .id = tree};
    object.param.Make();
    battle.Say(1, fell);
  }
  EXPECT_EQ(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_MAPOBJ_UPDATE), 24);
  EXPECT_EQ(battle.Seat(1).stats[BATTLEPROP::EBattleStatTree], 24u);
}

// There is a limit for all trees, and reports beyond it mustn't cost the others their connection.
TEST(MapRules, OnePlayerCantUseUpTheTrees) {
  TestBattle battle(2);
  battle.Begin();
  std::uint32_t next = 0;
  const auto fell = [&](int player, int trees) {
    battle.Forget();
    for (int i = 0; i < trees; ++i) {
      TCM_MAPOBJ_UPDATE report;
      report.obj.Make() = {.type = EMapObj_Tree, .id = ++next};
      report.obj.Make().param.Make();
      battle.Say(player, report);
      if (i % 500 == 499) battle.Live(3);
    }
    return battle[3 - player].Count(CMD_TYPE_ARENA_LOGIC, SM_MAPOBJ_UPDATE);
  };
  EXPECT_LT(fell(1, 2500), 100);
  EXPECT_EQ(fell(2, 100), 24);
  EXPECT_FALSE(battle[1].closed || battle[2].closed);
}

// All others get them with the fields that only other games know.
TEST(MapRules, LongReportsCantFloodTheOthers) {
  TestBattle battle(2);
  battle.Begin();
  std::vector<std::uint8_t> unknown{0x9A, 0x06, 0xA0, 0x9C, 0x01};  // field 99, 20,000 bytes
  unknown.resize(unknown.size() + 20'000);
  for (std::uint32_t tree = 1; tree <= 40; ++tree) {
    TCM_MAPOBJ_UPDATE fell;
    fell.obj.Make() = {.type = EMapObj_Tree, .id = tree};
    fell.obj.Make().extra.Append(unknown);
    battle.Say(1, fell);
  }
  EXPECT_LT(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_MAPOBJ_UPDATE), 20);
}

// The time of a fall is on the battle's clock, so players who return need that first.
TEST(MapRules, WhoReturnsLearnsOfFallenTreesAfterTheClock) {
  TestBattle battle(2);
  battle.Begin();
  TCM_MAPOBJ_UPDATE fell;
  TMapObj& tree = fell.obj.Make();
  tree = {.type = EMapObj_Tree, .id = 7};
  tree.param.Make();
  battle.Say(1, fell);
  battle.battle->Leave(battle.Seat(2), battle[2]);
  battle.Forget();
  battle.Load(2);
  EXPECT_EQ(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_MAPOBJ_INIT), 0);
  battle.Say(2, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE));
  EXPECT_EQ(battle[2].Last<TSM_MAPOBJ_INIT>().objs.size(), 1u);
  const auto place = [&](std::uint32_t command) {
    return std::ranges::find_if(battle[2].received,
                                [&](const MessageObject& one) { return one.Is(CMD_TYPE_ARENA_LOGIC, command); });
  };
  EXPECT_LT(place(SM_BATTLE_START), place(SM_MAPOBJ_INIT));
}

// Players could leave a fight by it: a modified game says that it can't move, and others stand beside a house.
TEST(MapRules, OnlyVehiclesThatSomethingHoldsArePutBack) {
  localserver::BattlePlan plan;
  plan.map.ways = localserver::BattleMaps::All().front().ways;
  TestBattle battle(1, 1, plan);
  battle.Begin();
  localserver::Place place{.x = 205, .z = 150};
  int orders = 5;
  const auto drives = [&](int frame) {
    PROTO_FRAME_SyncAction::CSSyncMoveStateAction report;
    report.baseinfo.Make().player_guid = 1;
    report.particulData.Make() = {.predictGameTurn = frame, .curOrderList = orders};
    report.particulData.Make().curPos.Make() = {.x = place.x, .y = place.y, .z = place.z};
    battle.Say(1, report);
  };
  const auto isPutBack = [&] {
    battle.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_CHECK_VEHICLE_POS_VALID));
    return battle[1].Last<TSM_CHECK_VEHICLE_POS_VALID>().status == 1 && Distance(battle.Seat(1).place, place) > 10;
  };
  const auto isPutBackAfter = [&](double tries, double pause = 0) {  // s; pause: of its line, after that
    battle.Seat(1).place = place;
    PROTO_FRAME_SyncAction::CSMoveAndRotAction forwards;
    forwards.baseinfo.Make().player_guid = 1;
    forwards.particulData.Make() = {.predictGameTurn = battle.battle->Frame(), .order = 5};
    battle.Say(1, forwards);
    for (int i = 0; i < 10; ++i) drives(battle.battle->Frame() + (i % 2 ? 8 : -20));  // false times
    for (; tries > 0; tries -= 0.4) {
      battle.Live(0.4);
      drives(battle.battle->Frame());
    }
    battle.Run(pause);
    return isPutBack();
  };
  EXPECT_FALSE(isPutBackAfter(4)) << "it stands in the open";
  battle.Seat(2).place = {.x = place.x + 10, .z = place.z};
  EXPECT_FALSE(isPutBack()) << "another vehicle has just come";
  battle.Seat(2).place = {};
  while (plan.map.ways->IsFree({place.x, place.z})) ++place.x;
  orders = 5 << 8;
  EXPECT_FALSE(isPutBackAfter(4)) << "it only turns";
  orders = 5;
  EXPECT_TRUE(isPutBackAfter(4));
  EXPECT_FALSE(isPutBackAfter(4)) << "again at once";
  battle.Live(25);
  EXPECT_FALSE(isPutBackAfter(1)) << "it has rested, and only just set off";
  EXPECT_TRUE(isPutBackAfter(4));
  battle.Live(30);
  EXPECT_TRUE(isPutBackAfter(1.6, 1.8)) << "it has also tried while its line paused";
  battle.Live(30);
  place.z -= 10;
  battle.Seat(1).place = place;
  for (int i = 0; i < 20; ++i) {  // its line seems to pause all the time, so that its reports may be late
    battle.Run(0.3);
    drives(battle.battle->Frame() - 100);
  }
  place.z += 10;
  battle.Run(3.2);
  for (const int late : {62, 0}) drives(battle.battle->Frame() - late);
  EXPECT_FALSE(isPutBack()) << "it has just arrived";
  place.z += 60;
  EXPECT_FALSE(isPutBackAfter(4)) << "it stands in the open";
  for (const float metres : {0.5f, -60.f}) {  // the server drives it to where its game has stopped
    PROTO_FRAME_SyncAction::CSSyncLocationAction stop;
    stop.baseinfo.Make().player_guid = 1;
    stop.particulData.Make().predictGameTurn = battle.battle->Frame();
    stop.particulData.Make().pos.Make() = {.x = place.x, .y = place.y, .z = place.z + metres};
    battle.Say(1, stop);
  }
  battle.Live(10);
  EXPECT_FALSE(isPutBack()) << "it has tried elsewhere";
}
