// Events with tasks for several days: a new player's first week, returning players, the fortnight, and New Year's
// presents.
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TASK.h"
#include "protocol/PROTO_TASKCARNIVAL.h"
#include "protocol/PROTO_TASKHALFMONTH.h"
#include "rules/activities/EventPlan.h"
#include "rules/activities/TaskStatus.h"
#include "rules/activities/TaskTexts.h"
#include "tables/rows_activity.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Tables.h"

#include <set>

namespace event_tasks_test {

using namespace localserver;
using namespace PROTO_TASKCARNIVAL;
using namespace PROTO_TASKHALFMONTH;

using Clock::kDay;

// The tests move time with Pass, complete tasks with cheats sent through Say, and read the newest
// records that the client has received. The clock is declared before the world so that the world
// starts on the fixed date.
struct TaskEvents : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Clock::Stepped clock{LocalHour(0, 19, 1767571200 + 12 * 3600)};  // a Monday evening, the 5th of January 2026
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();

  void Rank(std::uint32_t rank) {
    world.lobby.Do("a rank", [&] { player.SetLevel(rank); });
    ann.Settle();
  }
  template <class Request> void Ask(Request request) {
    ann.Send(std::move(request));
    ann.Settle();
  }
  void Say(const std::string& cheat) { Ask(PROTO_GM::TCM_GM{.TextContent = cheat}); }
  void Pass(double seconds) {
    clock.Advance(seconds);
    ann.Turn();
    ann.Settle();
  }
  // The last record about this kind of event.
  TSM_TASKCARNIVAL_DATA Carnival(std::uint32_t type) const {
    // If no record of this type has come, the default is returned. Its group is 0, the same value
    // that the tests expect for an event that is closed, so both cases read alike.
    TSM_TASKCARNIVAL_DATA last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<TSM_TASKCARNIVAL_DATA>(); record && record->group_type == type)
        last = *record;
    return last;
  }
  template <class Record> Record Last() const {
    Record last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<Record>()) last = *record;
    return last;
  }
  int Mails(std::string_view event) const {  // event: its text ID
    // This reads the database, because the text ID is somewhere inside the stored parameters. In
    // LIKE an underscore matches any one character, so IDs with underscores still match
    // themselves.
    return player.db
        .First<int>("SELECT COUNT(*) FROM mail WHERE role = ? AND template = 4370 AND params LIKE '%' || ? || '%'",
                    player.role, event)
        .value_or(0);
  }
};

TEST_F(TaskEvents, ANewPlayersFirstWeekOpensDayByDay) {
  EXPECT_EQ(Carnival(1).group_id, 0u) << "a recruit's first battle comes first";
  Rank(2);
  EXPECT_EQ(Carnival(1).group_id, 1u);
  const EventPlan plan = CarnivalPlan(1);
  EXPECT_EQ(plan.days.size(), 7u);
  // The plan numbers the days of this event from 101 to 107. For an eighth day it has no tasks, so
  // claim(day + 1) sends nothing on the last day.
  const auto claim = [&](int day) {
    for (const EventPlan::Task& task : plan.tasks)
      if (task.day == 100 + day) Ask(TCM_TASKCARNIVAL_GETREWARD{.task_id = task.id, .group_id = 1});
  };
  Ask(TCM_TASKCARNIVAL_BUY{.discount_id = 102, .group_id = 1});
  EXPECT_EQ(Carnival(1).discount_list.size(), 0u) << "tomorrow's offer";
  std::uint32_t points = 0;
  for (int day = 1; day <= 7; ++day) {
    EXPECT_EQ(Carnival(1).cur_day, std::uint32_t(day));
    Say("@task event");
    claim(day);
    claim(day + 1);                            // not yet
    // Each day has 40 points, and on the second and fourth 10 of them are out of reach. The week
    // ends at 5 * 40 + 2 * 30 = 260, which is still enough for all five boxes.
    points += day == 2 || day == 4 ? 30 : 40;  // the tasks for friends and guilds can't be done here
    EXPECT_EQ(Last<TSM_TASKCARNIVAL_ACTIVE_UDPATE>().active_value, points);
    // Time stops on the seventh day, because the boxes have to be claimed before the event closes.
    if (day < 7) Pass(kDay);
  }
  const std::int64_t gold = player.Count(2001);
  for (int time = 0; time < 2; ++time)
    for (const EventPlan::Box& box : plan.boxes)
      Ask(TCM_TASKCARNIVAL_GET_ACT_REWARD{.active_id = box.id, .group_id = 1});
  EXPECT_EQ(player.Count(2001), gold + 120);
  EXPECT_EQ(Last<TSM_TASKCARNIVAL_ACTIVE_LIST>().active_list.size(), 5u);
  Pass(kDay);
  EXPECT_EQ(Carnival(1).group_id, 0u) << "there is no eighth day";
  EXPECT_EQ(Mails("ID_Event_FirstWeek"), 0) << "nothing was left";
}

// The first week begins with the second rank, but the first battle leads there.
TEST_F(TaskEvents, TheFirstBattleCountsForTheFirstWeek) {
  world.lobby.Do("a battle", [&] { Did(player, PROTO_TASKCOND::ETaskCondType_FightCount, 1); });
  Rank(2);
  const auto reached = [this](std::uint32_t task) {
    for (const auto& one : Carnival(1).data_list)
      if (one.task_id == task) return one.contion_list.at(0).progressval;
    // A value that no check expects, so that a task missing from the record can't pass for one
    // with no progress.
    return 99u;
  };
  EXPECT_EQ(reached(1011), 1u) << "fight battles, on the first day";
  EXPECT_EQ(reached(1071), 1u) << "the same on the seventh, for the prize that is announced all week";
  EXPECT_EQ(reached(1023), 0u) << "a task of the second day";
}

TEST_F(TaskEvents, AnOfferIsBoughtOnce) {
  Rank(8);
  Say("@run carnival 604800");
  const std::int64_t silver = player.Count(2002), steel = player.Count(1001);
  // The second request must neither charge 6000 silver again nor bring another 15 steel.
  for (int time = 0; time < 2; ++time) Ask(TCM_TASKCARNIVAL_BUY{.discount_id = 201, .group_id = 2});
  EXPECT_EQ(player.Count(2002), silver - 6000);
  EXPECT_EQ(player.Count(1001), steel + 15);
}

TEST_F(TaskEvents, AnAnnouncedEventIsClosed) {
  Rank(8);
  // The event is shown from now on but begins a day later. The ten extra seconds below take the
  // clock safely past the begin, and the first day is counted from there, not from the
  // announcement.
  const std::int64_t begin = Clock::UnixTime() + kDay, end = begin + 7 * kDay;
  world.lobby.Do("an announcement", [&] {
    world.lobby.Part<Activities>().Put(
        "carnival", {.shown = Clock::UnixTime(), .begin = begin, .end = end, .showEnd = end, .param = 2});
  });
  ann.Settle();
  EXPECT_EQ(Carnival(2).group_id, 0u);
  Pass(kDay + 10);
  EXPECT_EQ(Carnival(2).group_id, 2u);
  EXPECT_EQ(Carnival(2).cur_day, 1u);
}

TEST_F(TaskEvents, TheFortnightsPrizeComesOnTheEleventhEvening) {
  Rank(8);
  Say("@run halfmonth 1209600");
  const EventPlan plan = HalfMonthPlan(1);
  std::uint32_t points = 0;
  // The plan has its two weeks as days 11 and 12. Time passes after each round, so the box is
  // claimed while the event still runs, and the last step then closes it.
  for (int week = 11; week <= 12; ++week, Pass(7 * kDay)) {
    Say("@task event");
    int tasks = 0;
    for (const EventPlan::Task& task : plan.tasks)
      if (task.day == week && tasks++ < 11) Ask(TCM_TASKHALFMONTH_GETREWARD{.task_id = task.id, .group_id = 1});
    points = Last<TSM_TASKHALFMONTH_ACTIVE_UDPATE>().active_value;
    if (week == 12) Ask(TCM_TASKHALFMONTH_GET_ACT_REWARD{.active_id = 1220, .group_id = 1});
  }
  EXPECT_EQ(points, 220u) << "two tasks of an evening in eleven of fourteen";
  EXPECT_EQ(Last<TSM_TASKHALFMONTH_ACTIVE_LIST>().active_list, std::vector<std::uint32_t>{1220});
  EXPECT_EQ(Last<TSM_TASKHALFMONTH_DATA>().group_id, 0u);
  // Whatever was left unclaimed comes in a single mail when the event closes, not in one for each
  // task or box.
  EXPECT_EQ(Mails("ID_HalfMonth"), 1) << "six tasks and five boxes weren't claimed";
}

TEST_F(TaskEvents, APresentForEachDayAtNewYear) {
  Say("@run newyear 1209600");
  Pass(kDay);
  Rank(2);  // the rank that shows the event; the days before count, too
  const std::int64_t silver = player.Count(2002);
  Ask(PROTO_TASK::TCM_TASKNEWYEAR_GETREWARD{.taskstdid = 2, .show = 1});
  Ask(PROTO_TASK::TCM_TASKNEWYEAR_GETREWARD{.taskstdid = 1, .show = 1});
  // The same present again: silver must have grown by 5000 over all three requests.
  Ask(PROTO_TASK::TCM_TASKNEWYEAR_GETREWARD{.taskstdid = 1, .show = 1});
  EXPECT_EQ(player.Count(2002), silver + 5000);
  EXPECT_EQ(Last<PROTO_TASK::TSM_TASKNEWYEAR_UPDATE>().task->status, kTaskClaimed);
}

// All tasks have a text, and all rewards exist.
TEST_F(TaskEvents, HaveValidPlans) {
  std::vector<EventPlan> plans;
  for (const StdCarnivalGroup& group : GetMetaDataMap<StdCarnivalGroup>()) plans.push_back(CarnivalPlan(group.ID));
  for (const StdHalfMonthGroup& group : GetMetaDataMap<StdHalfMonthGroup>()) plans.push_back(HalfMonthPlan(group.ID));
  for (const EventPlan& plan : plans) {
    std::int64_t points = 0;
    std::set<std::uint32_t> ids;
    for (const EventPlan::Task& task : plan.tasks) {
      points += task.points;
      // Claims name a task by its ID, so an ID may occur just once within a plan.
      EXPECT_TRUE(ids.insert(task.id).second) << task.id;
      const auto* condition = GetMetaData<StdTaskComplete>(task.condition);
      // The next check dereferences the condition, so the test has to stop here if the row is
      // missing.
      ASSERT_TRUE(condition) << task.id;
      EXPECT_NE(TaskTextOf(*condition), "ID_Do_Other") << task.id;
      for (const ItemCount& one : task.rewards) EXPECT_TRUE(GetMetaData<StdItem>(one.id)) << one.id;
    }
    // Both kinds of event share this total. The tests above rely on it when they reach 260 and 220
    // points.
    EXPECT_EQ(points, 280) << plan.title;
    for (const EventPlan::Box& box : plan.boxes)
      for (const ItemCount& one : box.rewards) EXPECT_TRUE(GetMetaData<StdItem>(one.id)) << one.id;
    EXPECT_GE(plan.boxes.size(), 5u) << plan.title;
  }
}

struct Returning : KeptWorld {
  Clock::Stepped clock{1767571200 + 12 * 3600};
  // The base class is built before the clock, so its world has started at another time. Restarting
  // in this body, when the clock exists, gives the test a world that begins on the fixed date.
  Returning() { Restart(); }
};

TEST_F(Returning, AfterTwoWeeksAPlayerIsWelcomedBack) {
  world->lobby.Do("a rank", [&] { Her().SetLevel(9); });
  const auto received = [&] {
    std::uint32_t group = 0;
    ann->Settle();
    for (const MessageObject& message : ann->received)
      if (const auto record = message.Rec<TSM_TASKCARNIVAL_DATA>(); record && record->group_type == 3)
        group = record->group_id;
    return group;
  };
  EXPECT_EQ(received(), 0u);
  ann->Leave();
  // The loop needs some turns to deal with the departure before time jumps. The absence is then 15
  // days, one more than the two weeks that are needed.
  for (int i = 0; i < 100; ++i) world->loop->Turn(1);
  clock.Advance(15 * kDay);
  Restart();
  EXPECT_EQ(received(), 4u);
}

}  // namespace event_tasks_test
