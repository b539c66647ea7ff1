#include "localserver/activities/TaskCounts.h"

#include "tables/rows_task.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TestTables.h"

using namespace localserver;
using namespace PROTO_TASKCOND;
using namespace BATTLEPROP;

namespace {

struct TaskCountsTest : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().at(0);
  TaskCounts& counts = world.lobby.Part<TaskCounts>();
  const TestTables tables{{{&StdTaskComplete::kClass,
                            "protoID completeCondition ConditionP1 ConditionP3 superposition\n"
                            "1 15 5 0 1\n"     // five kills
                            "2 15 3 0 0\n"     // three in one battle
                            "3 10 2 0 1\n"     // two victories
                            "4 87 2 7001 1\n"  // paints twice, with 7001
                            "5 3 4 0 0\n"}}};  // rank 4
  std::vector<TaskCounts::Task> open;
  int moved = 0;

  void SetUp() override {
    counts.Add(
        {.open = [this](const Player& of) { return of.role == player.role ? open : std::vector<TaskCounts::Task>(); },
         .moved = [this](Player&, BattleResult::Of*) { ++moved; }});
  }
  void Fight(std::uint32_t kills, EMatchMode mode = EMatchMode::EMatchModeNormal, std::uint32_t vehicle = 110024) {
    BattleResult result{.matchMode = mode, .winner = 0};
    result.seats.push_back({.role = player.Uid(), .stats = {{EBattleStatAtkKill, kills}}, .orders = 5});
    result.seats.back().report.stdVehicleID = vehicle;
    counts.Count(result);
  }
  std::int64_t Ever(int condition) { return counts.Ever(player, *GetMetaData<StdTaskComplete>(condition)); }
};

TEST_F(TaskCountsTest, BattlesBringTasksForwardFromWhenTheyBegin) {
  const TaskCounts::Task five{.name = "five", .condition = 1}, inOne{.name = "one", .condition = 2},
      inBulwark{.name = "bulwark", .condition = 3, .vehicle = 110025};
  Fight(2);
  EXPECT_EQ(moved, 0);
  open = {five, inOne, inBulwark};
  EXPECT_EQ(counts.Of(player, five), 0);
  EXPECT_EQ(Ever(1), 2) << "what he did before is known";
  Fight(2);
  Fight(1, EMatchMode::EMatchModeInfinite);
  EXPECT_EQ(counts.Of(player, five), 3);
  EXPECT_EQ(counts.Of(player, inOne), 2) << "the best battle counts";
  EXPECT_EQ(counts.Of(player, inBulwark), 0);
  Fight(4, EMatchMode::EMatchModeRace, 110025);
  EXPECT_EQ(counts.Of(player, five), 5);
  EXPECT_TRUE(counts.Done(player, five) && counts.Done(player, inOne));
  EXPECT_EQ(counts.Of(player, inBulwark), 1);
  EXPECT_EQ(Ever(1), 9);
  EXPECT_EQ(Ever(2), 4);
  EXPECT_EQ(moved, 3);
  open = {five};
  Fight(1);
  EXPECT_EQ(moved, 3) << "it is done";
  counts.Forget(player, five);
  EXPECT_EQ(counts.Of(player, five), 0);
}

TEST_F(TaskCountsTest, RoomsTestDrivesAndIdlersCountForNothing) {
  Fight(3, EMatchMode::EMatchModeCustom);
  Fight(3, EMatchMode::EMatchModeTestDrive);
  BattleResult idle{.winner = 0};
  idle.seats.push_back({.role = player.Uid(), .stats = {{EBattleStatAtkKill, 3}}});
  counts.Count(idle);
  EXPECT_EQ(Ever(1), 0);
  EXPECT_EQ(Ever(3), 0);
}

TEST_F(TaskCountsTest, DeedsAndRanksCountToo) {
  const TaskCounts::Task paints{.name = "paints", .condition = 4}, rank{.name = "rank", .condition = 5};
  open = {paints, rank};
  counts.Did(player, ETaskCondType_Painting, 1, 7002);
  EXPECT_EQ(counts.Of(player, paints), 0);
  counts.Did(player, ETaskCondType_Painting, 1, 7001);
  EXPECT_EQ(counts.Of(player, paints), 1);
  EXPECT_EQ(moved, 1);
  EXPECT_EQ(counts.Of(player, rank), player.Level());
}

}  // namespace
