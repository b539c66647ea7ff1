// The activity centre: tasks and their box, coupons, a sale, fuel and gift codes.
#include "localserver/activities/Activities.h"
#include "localserver/activities/CentreLines.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Fuel.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_GM.h"
#include "rules/activities/TaskTexts.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

#include <fstream>
#include <set>

namespace centre_test {

using namespace localserver;
using namespace PROTO_ACTIVITY;

constexpr std::uint32_t kCoupon = 2306;

// The clock is declared before the world, so the server starts on the stepped time. Counting from
// noon UTC keeps the date on that Monday in nearly every time zone.
struct Centre : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  Clock::Stepped clock{LocalHour(0, 10, 1767571200 + 12 * 3600)};  // a Monday morning
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();
  Centre() {
    world.lobby.Do("a rank", [&] { player.SetLevel(6); });
    ann.Settle();
  }

  template <class Request> void Ask(Request request) {
    ann.Send(std::move(request));
    ann.Settle();
  }
  void Say(const std::string& cheat) { Ask(PROTO_GM::TCM_GM{.TextContent = cheat}); }
  // Goes through all messages received so far and keeps the last one that holds a Record. Old
  // messages aren't dropped here, so without a new answer it returns the one before; if none ever
  // came, it returns an empty Record.
  template <class Record> Record Last() {
    Record last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<Record>()) last = *record;
    return last;
  }
  void Pass(double seconds) {
    clock.Advance(seconds);
    ann.Turn();
    ann.Settle();
  }
};

TEST_F(Centre, AWeekOfTasksFillsTheBoxAndBuysGoods) {
  Say("@run drive 604800");
  const auto tasks = Last<TSM_ACTIVITY_TASK>().task_list;
  ASSERT_EQ(tasks.size(), 7u) << "six, and the box";
  for (const auto& task : tasks) Ask(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = task.task_id});
  EXPECT_EQ(player.Count(kCoupon), 0) << "nothing is done yet";
  Say("@task centre");
  // The second round claims everything again: the six tasks give 120 coupons together, and more
  // would mean that one paid twice. The box is left out, as it is claimed on its own below.
  for (int time = 0; time < 2; ++time)
    for (const auto& task : tasks)
      if (!task.show_box) Ask(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = task.task_id});
  EXPECT_EQ(player.Count(kCoupon), 120) << "each once";
  const std::int64_t gold = player.Count(2001);
  Ask(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = 1031});
  Ask(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = 1031});
  EXPECT_EQ(player.Count(2001), gold + 20);

  const std::int64_t steel = player.Count(1001);
  // All three must be refused as a whole: an exchange of 4 isn't cut down to what is left, and a
  // line that takes coupons can't be had through a purchase.
  Ask(TCM_ACTIVITY_EXCHANGE{.exchange_id = 1104, .exchange_count = 4});  // more than are on offer
  Ask(TCM_ACTIVITY_EXCHANGE{.exchange_id = 1104, .exchange_count = 0});
  Ask(TCM_ACTIVITY_BUY{.buy_id = 1104, .buy_count = 1});  // these aren't for sale
  EXPECT_EQ(player.Count(kCoupon), 120);
  // Two cost 20 coupons, 10 each, and bring 12 steel, 6 each. The update counts the exchanges
  // made, without the refused ones; the result holds the total of 12, not the 6 for one.
  Ask(TCM_ACTIVITY_EXCHANGE{.exchange_id = 1104, .exchange_count = 2});
  EXPECT_EQ(player.Count(kCoupon), 100);
  EXPECT_EQ(player.Count(1001), steel + 12);
  EXPECT_EQ(Last<TSM_ACTIVITY_EXCHANGE_UPDATE>().exchange_count, 2u);
  EXPECT_EQ(Last<TSM_ACTIVITY_EXCHANGE_RESULT>().item_list.at(0).count, 12u);
}

TEST_F(Centre, ASaleCostsAFifthLessWhileItLasts) {
  Say("@run sale 3600");
  world.lobby.Do("money", [&] { player.Give({kSilver, 1'000'000}); });
  const std::int64_t silver = player.Count(kSilver);
  // 3200 is 4000 less a fifth. Ten take the whole stock, so the eleventh is refused though there
  // is silver left.
  Ask(TCM_ACTIVITY_BUY{.buy_id = 1201, .buy_count = 10});
  EXPECT_EQ(player.Count(kSilver), silver - 10 * 3200);
  Ask(TCM_ACTIVITY_BUY{.buy_id = 1201, .buy_count = 1});
  EXPECT_EQ(player.Count(kSilver), silver - 10 * 3200) << "sold out";
  // 3700 seconds go 100 past the end of the sale. The next request is for 1202, since 1201 is sold
  // out and would be refused anyway.
  Pass(3700);
  Ask(TCM_ACTIVITY_BUY{.buy_id = 1202, .buy_count = 1});
  EXPECT_EQ(player.Count(kSilver), silver - 10 * 3200) << "it is over";
}

TEST_F(Centre, WhatWasEarnedAndNotClaimedComesByMail) {
  Say("@run drive 3600");
  Say("@task centre");
  // The run of 3600 seconds ends with its tasks done and unclaimed. One mail brings it all, and as
  // much time again must not bring a second.
  Pass(3700);
  const auto mails = player.db.Rows<int>("SELECT COUNT(*) FROM mail WHERE role = ? AND template = 4370", player.role);
  EXPECT_EQ(mails.at(0), 1);
  Pass(3700);
  EXPECT_EQ(player.db.Rows<int>("SELECT COUNT(*) FROM mail WHERE role = ? AND template = 4370", player.role).at(0), 1);
}

TEST_F(Centre, GivesFuelAtNoonAndInTheEvening) {
  // Returns the fuel that one request brought, so 0 stands for a refusal.
  const auto take = [&] {
    const std::int64_t before = player.Count(Fuel::Item());
    ann.Send(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, CM_ACTIVITY_ENERGY);
    ann.Settle();
    return player.Count(Fuel::Item()) - before;
  };
  EXPECT_EQ(take(), 0) << "at ten o'clock";
  EXPECT_EQ(Last<TSM_ACTIVITY_ENERGY>().next_time, LocalHour(0, 12));
  // From 10:00 to 12:30. No request is made in between, so the new status has to come without one.
  Pass(2.5 * 3600);
  EXPECT_EQ(Last<TSM_ACTIVITY_ENERGY>().active_status, EACTIVE_STATUS_ACTIVE);
  EXPECT_EQ(take(), 30);
  EXPECT_EQ(take(), 0);
  EXPECT_EQ(Last<TSM_ACTIVITY_ENERGY>().next_time, LocalHour(0, 18));
  Pass(6 * 3600);
  EXPECT_EQ(take(), 30);
}

TEST_F(Centre, ACodeBringsItsGiftOnceAndGuessingEnds) {
  const std::int64_t silver = player.Count(kSilver);
  // Spaces around the code and its case don't matter, so the next request is for the same code and
  // is refused as used.
  Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = " steelfox "});
  EXPECT_EQ(player.Count(kSilver), silver + 5000);
  Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = "STEELFOX"});
  EXPECT_EQ(Last<TSM_ERROR>().error, 4482u);
  Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = "NEWYEAR"});
  EXPECT_EQ(Last<TSM_ERROR>().error, 4481u) << "that comes at Christmas";
  for (int guess = 0; guess < 12; ++guess) Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = "guess"});
  EXPECT_EQ(Last<TSM_ERROR>().error, 4483u);
  Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = "FULLTANK"});
  EXPECT_EQ(Last<TSM_ERROR>().error, 4483u) << "until tomorrow";
  // A day later the limit is lifted. The refused try didn't use FULLTANK up: it brings item 1002
  // and no silver, so the silver is still what the first code left.
  Pass(86400);
  Ask(TCM_ACTIVITY_LIBAOMA{.libaoma = "FULLTANK"});
  EXPECT_EQ(player.Count(kSilver), silver + 5000);
  EXPECT_GT(player.Count(1002), 0);
}

TEST(CentreLines, AnEventMayGetItsFirstOnesWhileTheServerRuns) {
  UseTables();
  Clock::Stepped clock{LocalHour(0, 10, 1767571200 + 12 * 3600)};
  const TempFolder data{"centre"};
  // Writes the whole file anew, header included. The stream is a temporary that closes at the end
  // of the statement, so the text is complete on disk when the call returns.
  const auto lines = [&](std::string_view all) {
    std::ofstream(data / "activity_lines.tsv") << "activity\tid\ttakes\tgives\n" << all;
  };
  std::ofstream(data / "activities.tsv") << "name\tid\ttype\twhen\tdays\tpage\n"
                                            "parade\t2999\t3\talways\t\tdaily\n";
  lines("");
  World world{std::make_shared<IoLoop>(), World::Options{.data = data}};
  LobbyClient ann{world, "Ann"};
  const auto runs = [&] { return world.lobby.Part<Activities>().Now("parade").has_value(); };
  EXPECT_FALSE(runs());
  lines("parade\t1\t2002|10\t1000|1\n");
  // Two minutes in steps of 30 seconds, each with a Turn, let the running server notice the new
  // line without a restart.
  for (int i = 0; i < 4; ++i) {
    clock.Advance(30);
    ann.Turn();
  }
  EXPECT_TRUE(runs());
}

TEST(CentreLines, ATaskCanRequireABox) {
  UseTables();
  Clock::Stepped clock{LocalHour(0, 10, 1767571200 + 12 * 3600)};
  const TempFolder data{"centre-box"};
  std::ofstream(data / "activities.tsv") << "name\tid\ttype\twhen\tdays\tpage\n"
                                            "parade\t2999\t2\talways\t\tdaily\n";
  std::ofstream(data / "activity_lines.tsv") << "activity\tid\ttask\tgives\tafter\tbox\n"
                                                "parade\t1\t5201\t2002|10\t\t\n"
                                                "parade\t2\t\t2002|10\t\t1\n"
                                                "parade\t3\t5202\t2002|10\t2\t\n";
  World world{std::make_shared<IoLoop>(), World::Options{.data = data}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();
  const std::int64_t silver = player.Count(kSilver);
  const auto claimed = [&] {
    ann.Send(TCM_ACTIVITY_TASK_GETREWARD{.taskstdid = 3});
    ann.Settle();
    return player.Count(kSilver) - silver;
  };
  EXPECT_EQ(claimed(), 0) << "the box is closed";
  world.lobby.Do("all tasks", [&] { world.lobby.Part<TaskCounts>().Finish(player, "centre"); });
  EXPECT_EQ(claimed(), 10);
}

TEST(CentreLines, WrongOnesAreLeftOutAndGiveNothingAway) {
  UseTables();
  const TempFolder data{"centre-wrong"};
  std::ofstream(data / "activity_lines.tsv") << "activity\tid\ttask\ttakes\tgives\n"
                                                "parade\t1\t\t2002;10\t1000|1\n"
                                                "parade\t2\t52o1\t\t1000|1\n"
                                                "parade\t3\t\t2002|10\t\n"
                                                "parade\t4\t\t2002|10\t1000|1\n";
  World world{std::make_shared<IoLoop>(), World::Options{.data = data}};
  const auto lines = world.lobby.Part<CentreLines>().OfRun("parade", {});
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_EQ(lines[0]->id, 4u);
}

// Checks the lines of activity_lines.tsv: their items exist, and all tasks have a text.
TEST_F(Centre, HasValidLines) {
  const CentreLines& lines = world.lobby.Part<CentreLines>();
  // One set for all activities: a claim or purchase sends only the line's id, so two activities
  // can't share one.
  std::set<std::uint32_t> ids;
  for (const std::string& activity : lines.Activities()) {
    EXPECT_NE(world.lobby.Part<Activities>().IdOf(activity), 0u) << activity << " isn't in the calendar";
    for (const int set : {0, 1, 2, 3, 4})
      for (const auto& line : lines.OfRun(activity, {.param = set})) {
        // Lines without a set come in every run, so they are checked in the pass for 0 only; in
        // the later passes they would count as duplicates.
        if (set && !line->set) continue;
        EXPECT_TRUE(ids.insert(line->id).second) << line->id << " comes twice";
        EXPECT_FALSE(line->gives.empty()) << line->id;
        for (const Items* items : {&line->gives, &line->takes})
          for (const ItemCount& one : *items) EXPECT_TRUE(GetMetaData<StdItem>(one.id)) << line->id << ": " << one.id;
        for (const int task : line->tasks) {
          const auto* row = GetMetaData<StdTaskComplete>(task);
          // This has to be an ASSERT, as the next check dereferences row.
          ASSERT_TRUE(row) << line->id << ": " << task;
          EXPECT_NE(TaskTextOf(*row), "ID_Do_Other") << task;
        }
      }
  }
}

}  // namespace centre_test
