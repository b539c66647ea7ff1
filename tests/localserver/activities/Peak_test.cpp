/*
 * Plays a challenge of seven days as Ann: she selects a task, finishes it, claims its reward and
 * buys the vehicle, and she borrows another one with orders. The fixture doesn't wait for the next
 * day but moves the run's begin into the past, together with what is stored for that run. `Ask`
 * sends a request between two settles and tells whether an error came back. The last tests look at
 * orders that come with time, and at the mail after the end.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"
#include "tables/rows_activity.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/TestTables.h"

namespace peak_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_PEAK_CHALLENGE;

struct Peak : KeptWorld {
  static constexpr std::int64_t kDay = 86400;
  Peak() {
    Events().Turn();
    world->lobby.Do("rank", [&] {
      Her().SetLevel(11);
      Her().Give({2001, 5000});
    });
    ann->Settle();
    Day(1);
  }
  Activities& Events() { return world->lobby.Part<Activities>(); }
  // The first call counts back from now: `Day(1)` begins 60 seconds ago. Each later call goes back
  // one day more, whatever its number is, so the days have to be asked for one after another.
  void Day(int day) {  // moves the run's begin so that this is its current day
    const std::int64_t now = Clock::UnixTime();
    begin = begin ? begin - kDay : now - (day - 1) * kDay - 60;
    world->db.Run("DELETE FROM activity_run WHERE name = 'peak'");
    // Tallies belong to the run that began at their period. They have to move with it, or what she
    // has done so far would count for another run.
    world->db.Run("UPDATE tally SET period = ? WHERE name GLOB '*peak*'", begin);
    world->lobby.Do("a day", [&] {
      Events().Put("peak",
                   {.shown = begin, .begin = begin, .end = begin + 7 * kDay, .showEnd = begin + 10 * kDay, .param = 1});
    });
    ann->Settle();
  }
  std::int64_t begin = 0;
  bool Ask(auto request) {
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    return !ann->Received(CMD_TYPE_PEAKCHALLENGE, SM_ERROR);
  }
  // For commands without a body. It makes a message of the command and hands it to the template
  // above.
  bool Ask(PROTO_PEAK_CHALLENGE::CLT_CMD command) {
    return Ask(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE, command));
  }
  // Stands in for the battles: what the selected task asks for is done at once, and the reward
  // stays to be claimed.
  void Finish() {
    world->lobby.Do("done", [&] {
      Player her = Her();
      world->lobby.Part<TaskCounts>().Finish(her, "peak");
    });
  }
};

TEST_F(Peak, AllTasksInTheirOrderMakeTheVehicleHalfAsDear) {
  constexpr std::uint32_t kLast = 121, kLastDay = 6;  // the event's seventh day is left to finish them
  EXPECT_FALSE(Ask(TCM_TASK_SELECT{.TaskID = 102})) << "the first comes first";
  EXPECT_FALSE(Ask(TCM_TASK_SELECT{.TaskID = 201})) << "of another run";
  // Each day has three tasks from 101 on: 104 to 106 on day 2, for example. The sixth day goes on
  // from 116 to the last one, 121.
  for (std::uint32_t day = 1; day <= kLastDay; ++day) {
    if (day > 1) {
      EXPECT_FALSE(Ask(TCM_TASK_SELECT{.TaskID = 100 + day * 3 - 2})) << "tomorrow";
      Day(int(day));
    }
    for (std::uint32_t task = 100 + day * 3 - 2; task <= (day == kLastDay ? kLast : 100 + day * 3); ++task) {
      EXPECT_TRUE(Ask(TCM_TASK_SELECT{.TaskID = task})) << task;
      // A reward can't be claimed before its task is done.
      EXPECT_FALSE(Ask(TCM_TASK_GET_REWARD{.TaskID = task}));
      Finish();
      // The last one stays unclaimed, because the lower price must already hold then.
      if (task == kLast) break;
      EXPECT_TRUE(Ask(TCM_TASK_GET_REWARD{.TaskID = task})) << task;
      EXPECT_FALSE(Ask(TCM_TASK_GET_REWARD{.TaskID = task})) << "once";
    }
  }
  EXPECT_EQ(ann->Await<TSM_ACTIVITY_INFO>().GroupID, 5u)
      << "the game shows the new price before the last reward is claimed";
  const std::int64_t gold = Her().Count(2001);
  EXPECT_TRUE(Ask(CM_BUY_VEHICLE));
  EXPECT_EQ(Her().Count(2001), gold - 900);
  EXPECT_TRUE(Ask(TCM_TASK_GET_REWARD{.TaskID = kLast}));
  EXPECT_TRUE(Garage::Find(Her(), 110050));
  // She owns it by now, so a second one is refused.
  EXPECT_FALSE(Ask(CM_BUY_VEHICLE));
}

TEST_F(Peak, AVehicleForPlayMoneyIsNotFree) {
  // Replaces the price list for as long as `tables` lives. A row without a currency must lead to a
  // refusal, not to a gift.
  const TestTables tables({{&StdTopChallenge::kClass, "ID Currency\n1 0\n"}}, TestTables::Others::OfTheGame);
  EXPECT_FALSE(Ask(CM_BUY_VEHICLE));
  EXPECT_FALSE(Garage::Find(Her(), 110050));
}

TEST_F(Peak, OrdersAreBattlesInTheVehicle) {
  EXPECT_FALSE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 0}));
  // 999 is cut down to the 3 that she has. With none left, even 1 is refused.
  EXPECT_TRUE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 999}));
  EXPECT_EQ(Garage::Find(Her(), 110077)->uses, 3u) << "as many as there are at first";
  EXPECT_FALSE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 1}));
  const std::int64_t gold = Her().Count(2001);
  EXPECT_TRUE(Ask(CM_BUY_LEASE_ORDER));
  EXPECT_EQ(Her().Count(2001), gold - 20);
  // The 5 that came for 20 gold are added to the 3 uses of before: 8.
  EXPECT_TRUE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 5}));
  EXPECT_EQ(Garage::Find(Her(), 110077)->uses, 8u);
  EXPECT_TRUE(Ask(CM_GET_TMP_VEHICLE));
  EXPECT_FALSE(Ask(CM_GET_TMP_VEHICLE));
  EXPECT_TRUE(Garage::Find(Her(), 110069));
}

// A base of its own, because bases are made from left to right and before any member of the class
// itself.
struct StoppedClock {
  Clock::Stepped clock;
};
struct PeakHours : StoppedClock, Peak {};  // the clock must stop before the server starts

TEST_F(PeakHours, OrdersComeWhilePlayersStay) {
  // Uses up the three at the start, so that the count in the message below is what came since.
  EXPECT_TRUE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 3}));
  world->lobby.Do("two hours", [&] { Her().Tally("peak orders since", begin) -= 2 * 3600; });
  ann->Forget();
  // Just past the time between two looks, so that the server notices the two hours without any
  // request from her.
  clock.Advance(Activities::kLook + 1);
  EXPECT_EQ(ann->Await<TSM_LEASE_ORDER_CHG>().LeaseOrderCount, 1u);
}

TEST_F(Peak, NoOrdersComeBeforeItBegins) {
  const std::int64_t now = Clock::UnixTime(), later = now + 2 * kDay;
  world->lobby.Do("announced", [&] {
    Events().Put("peak",
                 {.shown = now, .begin = later, .end = later + 7 * kDay, .showEnd = later + 10 * kDay, .param = 1});
  });
  ann->Settle();
  // The time for orders starts with the begin, not with the announcement, or two days of orders
  // would be waiting when it opens.
  EXPECT_EQ(std::int64_t(Her().Tally("peak orders since", later)), later);
}

TEST_F(Peak, WhatIsDoneAndNotClaimedComesByMail) {
  EXPECT_TRUE(Ask(TCM_TASK_SELECT{.TaskID = 101}));
  Finish();
  EXPECT_TRUE(Ask(CM_BUY_LEASE_ORDER));
  EXPECT_TRUE(Ask(TCM_USE_LEASE_ORDER{.UseCount = 5}));  // the three free ones, and two of those for 20 gold
  world->lobby.Do("the end", [&] {
    // The run began at least a minute ago, so an end one second after its begin is already past.
    Events().Put("peak", {.shown = begin, .begin = begin, .end = begin + 1, .showEnd = begin + 2, .param = 1});
    Events().Turn();
  });
  ann->Settle();
  int mails = 0;
  std::uint32_t gold = 0;
  for (const auto& mail : world->lobby.Part<Mails>().Of(Her().role)) {
    if (mail.template_ != kEventMail) continue;
    ++mails;
    for (const auto& item : mail.items) gold += item.id == 2001 ? item.count : 0;
  }
  // The reward of the task and the gold for the orders share one mail.
  EXPECT_EQ(mails, 1);
  // Five orders cost 20 gold, so one is worth 4, and 3 of them 12.
  EXPECT_EQ(gold, 12u) << "for the three that were bought and not used";
}

}  // namespace peak_test
