/*
 * Plays through daily tasks and achievements as a client does: it sends requests, lets the lobby
 * settle and reads the latest record of a type or the player's items. Daily tasks give points,
 * which open boxes for the day and for the week, and Tomorrow moves the clock to a new list of
 * tasks. Progress on achievements comes from Did, which counts on the server without a battle.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Vip.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <map>
#include <set>

namespace daily_task_test {

using namespace localserver;
using namespace PROTO_TASKDAILY;
using namespace PROTO_TASKACH;

struct Tasks : testing::Test {
  Clock::Stepped clock{1700042400};  // a Wednesday
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();

  // Later messages overwrite earlier ones, so the newest record wins. If none has come, the result
  // is a default record, whose empty lists fail the checks of their size.
  template <class Record> Record Last() {
    Record last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<Record>()) last = *record;
    return last;
  }
  template <class Request> void Ask(Request request) {
    ann.Send(std::move(request));
    ann.Settle();
  }
  void Tomorrow() {
    clock.Advance(86400);
    ann.Turn();
    ann.Settle();
  }
};

TEST_F(Tasks, AnEveningOpensTheBoxesOfTheDay) {
  const auto list = Last<TSM_TASKDAILY_LIST>();
  ASSERT_EQ(list.task.size(), 8u);
  EXPECT_EQ(list.task[0].status, kTaskWaits) << "logging in is the first task";
  std::int64_t points = 0;
  for (const stTask& task : list.task) {
    const auto* row = GetMetaData<StdTaskDaily>(task.taskstdid);
    EXPECT_LE(row->needLv, 1) << "a recruit gets what recruits can do";
    points += row->GetPoint;
  }
  EXPECT_EQ(points, 120);
  const std::int64_t silver = player.Count(2002);
  Ask(TCM_GET_PROGRESS_REWARD{.reward_id = 1});
  Ask(TCM_TASKDAILY_GETREWARD{.taskstdid = list.task[1].taskstdid});
  EXPECT_EQ(player.Count(2002), silver) << "neither is open yet";
  Ask(TCM_TASKDAILY_GETREWARD{.taskstdid = list.task[0].taskstdid});
  Ask(TCM_TASKDAILY_GETREWARD{.taskstdid = list.task[0].taskstdid});
  EXPECT_EQ(player.Count(2002), silver + 500);
  EXPECT_EQ(Last<TSM_TASKDAILY_UPDATE>().task->status, kTaskClaimed);
  // This completes the tasks that are still open, so that the next request can claim them
  // together. The repeated request must leave the points at 120.
  Ask(PROTO_GM::TCM_GM{.TextContent = "@task daily"});
  Ask(TCM_TASKDAILY_ONEKEY{});
  Ask(TCM_TASKDAILY_ONEKEY{});
  for (const stTask& task : Last<TSM_TASKDAILY_LIST>().task) EXPECT_EQ(task.status, kTaskClaimed);
  EXPECT_EQ(Last<TSM_SEND_PROGRESS_REWARD>().daily_progress, 120u);
  const std::int64_t before = player.Count(2002);
  // Boxes 1 and 5 are for the day and 11 is for the week; they pay 1000, 4500 and 2000. The second
  // request for box 1 and the one for box 12, which 120 points don't open, must add nothing.
  for (const std::uint32_t box : {1, 1, 5, 11, 12}) Ask(TCM_GET_PROGRESS_REWARD{.reward_id = box});
  EXPECT_EQ(player.Count(2002), before + 1000 + 4500 + 2000) << "each once, and none that isn't open";
  const auto message = Last<TSM_SEND_PROGRESS_REWARD>();
  EXPECT_EQ(message.daily_rewards, (std::vector<std::uint32_t>{1, 5}));
  EXPECT_EQ(message.weekly_rewards, (std::vector<std::uint32_t>{11}));
}

// Other games keep all tasks until the next login.
TEST_F(Tasks, ThoseOfYesterdayWaitForNothing) {
  // This copies a client that merges each list into what it has and drops a task once it is
  // reported as claimed. If the server didn't report yesterday's unclaimed tasks that way, they
  // would stay here and the number would grow beyond eight.
  std::map<std::uint32_t, std::uint32_t> merged;
  for (int day = 0; day < 3; ++day) {
    Tomorrow();
    for (const MessageObject& message : ann.received)
      if (const auto list = message.Rec<TSM_TASKDAILY_LIST>())
        for (const stTask& task : list->task) merged[task.taskstdid] = task.status;
    std::erase_if(merged, [](const auto& one) { return one.second == kTaskClaimed; });
    EXPECT_EQ(merged.size(), 8u);
  }
}

TEST_F(Tasks, EachDayBringsOthersAndThePointsOfTheWeekStay) {
  LobbyClient bob(world, "Bob");  // a friend for the tasks that need one
  bob.Settle();
  world.lobby.Do("a rank", [&] { player.SetLevel(12); });
  std::map<std::uint32_t, int> seen;
  std::uint32_t week = 0;
  for (int day = 0; day < 40; ++day) {
    Tomorrow();
    const auto list = Last<TSM_TASKDAILY_LIST>();
    ASSERT_EQ(list.task.size(), 8u);
    std::set<std::uint32_t> ids;
    for (const stTask& task : list.task) {
      ids.insert(task.taskstdid);
      ++seen[task.taskstdid];
    }
    EXPECT_EQ(ids.size(), 8u);
    EXPECT_NE(list.task[1].status, kTaskClaimed);
    // Claiming just the login task gives 10 points a day. The day's points must start again each
    // time, while those of the week add up to 7 * 10 = 70 and no further, even over forty days.
    Ask(TCM_TASKDAILY_GETREWARD{.taskstdid = list.task[0].taskstdid});
    const auto message = Last<TSM_SEND_PROGRESS_REWARD>();
    EXPECT_EQ(message.daily_progress, 10u);
    week = std::max(week, message.weekly_progress);
  }
  EXPECT_EQ(week, 70u);
  for (const StdTaskDaily& row : GetMetaDataMap<StdTaskDaily>()) {
    // Tasks of type 1 are in the list on each of the forty days. The others take turns, and each
    // must come up at least three times.
    EXPECT_GE(seen[row.protoID], row.taskType == 1 ? 40 : 3) << row.protoID;
  }
}

TEST_F(Tasks, OnlyPlayersWithCompanyAreAskedToGiveFuel) {
  constexpr std::uint32_t kGiveFuel = 27;
  world.lobby.Do("rank", [&] { player.SetLevel(6); });
  // Tasks change from day to day, so one list proves nothing. Thirty days are watched, first with
  // Ann alone and then after Bob has joined.
  const auto comes = [&] {
    bool came = false;
    for (int day = 0; day < 30; ++day) {
      Tomorrow();
      for (const stTask& task : Last<TSM_TASKDAILY_LIST>().task) came |= task.taskstdid == kGiveFuel;
    }
    return came;
  };
  EXPECT_FALSE(comes());
  LobbyClient bob(world, "Bob");
  bob.Settle();
  EXPECT_TRUE(comes());
}

TEST_F(Tasks, ThoseForVipPlayersComeWithTheirLevel) {
  // Just the table of daily tasks is replaced, by one task for everybody and one that needs VIP
  // level 1. The payment shows in the list of the next day.
  const TestTables tables({{&StdTaskDaily::kClass, "protoID taskType needVip\n1 1 0\n2 1 1\n"}},
                          TestTables::Others::OfTheGame);
  Tomorrow();
  EXPECT_EQ(Last<TSM_TASKDAILY_LIST>().task.size(), 1u);
  world.lobby.Do("payments", [&] { GainVip(player, 100'000); });
  Tomorrow();
  EXPECT_EQ(Last<TSM_TASKDAILY_LIST>().task.size(), 2u);
}

TEST_F(Tasks, AchievementsPayStepByStep) {
  constexpr std::uint32_t kFought25 = 11, kFought150 = 12, kConditionOfBoth = 5101;
  const std::int64_t silver = player.Count(2002);
  Did(player, PROTO_TASKCOND::ETaskCondType_FightCount, 149);
  const auto reached = [&] {
    for (const EACH_DATA& one : Last<TSM_TASKACH_DATA>().data_list)
      if (one.data_id == kConditionOfBoth) return one.data_value;
    return 0u;
  };
  ann.Settle();
  EXPECT_EQ(reached(), 149u);
  // With 149 battles the task for 150 is refused before and after the one for 25, which pays its
  // 2000 once. One more battle then opens the other for 5000, so the total is 7000.
  for (const std::uint32_t id : {kFought150, kFought25, kFought25, kFought150})
    Ask(TCM_TASKACH_GETREWARD{.ach_id = id});
  EXPECT_EQ(player.Count(2002), silver + 2000) << "once, in their order, and not a battle too early";
  Did(player, PROTO_TASKCOND::ETaskCondType_FightCount);
  Ask(TCM_TASKACH_GETREWARD{.ach_id = kFought150});
  EXPECT_EQ(player.Count(2002), silver + 7000);
  LobbyClient again(world, "Ann");
  EXPECT_EQ(again.Await<TSM_TASKACH_REWARD_LIST>().ach_list, (std::vector<std::uint32_t>{kFought25, kFought150}));
}

}  // namespace daily_task_test
