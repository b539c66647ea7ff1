// The system's clock is set back while the server runs, or between two runs.
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/Passes.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Fuel.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/Tables.h"

#include <vector>

namespace corrected_clock_test {

using namespace localserver;

using Clock::kDay, Clock::kHour;

// A base listed before KeptWorld is constructed before it and destroyed after it, so the world has
// the tables and the stepped clock from its first moment to its last.
struct BeforeTheWorld {
  BeforeTheWorld() { UseTables(); }
  Clock::Stepped clock{LocalHour(0, 20, 1798718400)};  // the 31st of December 2026, a Thursday
};
struct CorrectedClock : BeforeTheWorld, KeptWorld {
  CorrectedClock() {
    world->lobby.Do("a rank", [&] { Her().SetLevel(20); });
    ann->Settle();
  }
  // Timers continue whatever the calendar does.
  void Pass(std::int64_t seconds) {
    // Moves the calendar, lets 3 * 40 = 120 seconds of timers run there, and takes those 120 back.
    // Pass(-3600) at 20:00 works from 19:00 to 19:02 and ends at 19:00, so repeated calls add up
    // exactly.
    clock.SetUnixTime(Clock::UnixTime() + seconds);
    for (int i = 0; i < 3; ++i) {
      clock.Advance(40);
      ann->Settle();
    }
    clock.SetUnixTime(Clock::UnixTime() - 120);
  }
};

TEST_F(CorrectedClock, ALittleLosesNothingOfTheNewDay) {
  const auto counters = [&] {
    const localserver::Player player = Her();
    return std::vector{player.Tally("a", Period::Day), player.Tally("b", Period::Week),
                       player.Tally("c", Period::Month)};
  };
  const auto expect = [&](std::vector<std::int64_t> wanted, const char* when) {
    const std::vector<Counter> now = counters();
    EXPECT_EQ(std::vector<std::int64_t>(now.begin(), now.end()), wanted) << when;
  };
  const auto premium = [&] { return world->lobby.Part<Passes>().Of(Her(), PassKind::Battle).honour; };
  Pass(4 * kHour + 60);  // New Year
  // A Counter writes through to the stored tally, so setting these temporaries changes what the
  // next counters() reads.
  for (Counter& one : counters()) one = 3;
  world->lobby.Do("a pass", [&] { world->lobby.Part<Passes>().Set(Her(), PassKind::Battle, {.honour = true}); });
  // It is 00:01 on the 1st of January. A second back stays in that day, but an hour or a day back
  // lands in December, so day and month change in both directions without clearing anything.
  for (const std::int64_t back : {std::int64_t(1), kHour, kDay}) {
    Pass(-back);
    world->lobby.Do("a battle", [&] { world->lobby.Part<Passes>().Gain(Her(), PassKind::Battle, 1); });
    expect({3, 3, 3}, "set back");
    EXPECT_TRUE(premium());
    Restart();
    expect({3, 3, 3}, "after a restart");
    Pass(back);
    expect({3, 3, 3}, "set forward again");
    EXPECT_TRUE(premium());
  }
  Pass(kDay);
  // The 2nd of January is a Saturday of the same week and month, so the daily counter alone starts
  // again.
  expect({0, 3, 3}, "on the next day");
}

TEST_F(CorrectedClock, HoursThatComeAgainBringNoSecondGift) {
  const struct {
    std::int64_t hours, fuel;
  } cases[] = {{0, 30}, {-7, 0}, {7, 0}, {17, 30}};  // at 20:00, 13:00, 20:00, and 13:00 of the next day
  for (const auto& [hours, fuel] : cases) {
    // The hours add up from case to case. There is a gift at 13:00, as the last case shows, but
    // not on a day when the one at 20:00 has been taken already.
    Pass(hours * kHour);
    const std::int64_t before = Her().Count(Fuel::Item());
    ann->Send(PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, PROTO_ACTIVITY::CM_ACTIVITY_ENERGY);
    ann->Settle();
    EXPECT_EQ(Her().Count(Fuel::Item()) - before, fuel) << hours;
  }
}

TEST_F(CorrectedClock, AfterYearsAheadDaysAndEventsContinue) {
  const auto runs = [&] {
    int count = 0;
    for (const char* name : {"treasure", "boxes", "capsules", "lucky"})
      count += world->lobby.Part<Activities>().Now(name).has_value();
    return count;
  };
  Pass(60);
  EXPECT_EQ(runs(), 1);
  Pass(800 * kDay);
  // The restart happens 800 days ahead, so the server also starts from what was stored at that
  // date before the calendar returns.
  Restart();
  Pass(60);
  EXPECT_EQ(runs(), 1);
  Pass(-800 * kDay);
  for (int week = 0; week < 3; ++week) {
    Pass(7 * kDay);
    EXPECT_EQ(runs(), 1) << week;
  }
  const auto mails = [&] { return world->lobby.Part<Mails>().Of(1).size(); };
  const std::size_t before = mails();
  localserver::Player player = Her();
  world->lobby.Do("a day", [&] { world->lobby.Part<TaskCounts>().Finish(player, "daily"); });
  Pass(kDay);
  EXPECT_EQ(mails(), before + 1) << "what wasn't claimed comes by mail";
}

TEST_F(CorrectedClock, AfterWeeksAheadRewardsAreStillMailedAtTheEnd) {
  auto& events = world->lobby.Part<Activities>();
  int left = 0;  // what the player has earned and didn't claim
  // Hands out the reward once and sets left to 0, which is how the test sees that the end was
  // handled.
  events.On("halfmonth", {.unclaimed = [&left](const auto&, const auto&) {
              return std::exchange(left, 0) ? Items{{1001, 1}} : Items();
            }});
  EXPECT_TRUE(events.Start("halfmonth", 10 * kDay));
  Pass(60);
  Pass(20 * kDay);
  Pass(-20 * kDay);
  // Set after the trip past the end and back, so an end handled on day 20 doesn't count. The
  // calendar goes from day 0 to 20, to 0 and to 10, where the ten-day event has to end.
  left = 1;
  Pass(10 * kDay);
  EXPECT_EQ(left, 0);
}

}  // namespace corrected_clock_test
