/*
 * Turns seconds into durations, clocks and countdowns, and converts between Unix time and local
 * dates. The unit names come from a replaced translation, while the countdown tests set the
 * server's time and step the game by hand.
 */
#include "core/util/TimeText.h"

#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "tests/core/TestGame.h"
#include "tests/rig/InTimeZone.h"

#include <gtest/gtest.h>

#include <map>

namespace {

struct TimeTextTest : testing::Test {
  // Built before the constructor's body runs, so the translation set there is the last one.
  TestGame game;
  TimeTextTest() {
    Services::Ins().L = [](std::string_view id) {
      const std::map<std::string_view, std::string> names = {
          {"ID_TimeDay", "d"},     {"ID_TimeHour", "h"},    {"ID_TimeMinute", "min"},
          {"ID_TimeSecond", "s"},  {"ID_Day", "day"},       {"ID_Hour", "hour"},
          {"ID_Minute", "minute"}, {"ID_Second", "second"}, {"ID_TimeSpaced", "{0} {1}"}};
      // An id that is not listed throws, so a helper asking for another name fails the test.
      return names.at(id);
    };
  }
};

TEST_F(TimeTextTest, Durations) {
  // The columns are the largest unit, the two largest, all units, and the coloured form. That last
  // one rounds 59 seconds up to a minute and changes colour with the length: the cases go from
  // minutes to an hour to a day.
  const struct {
    std::int64_t time;
    std::string_view single, pair, full, coloured;
  } cases[] = {
      {0, "0", "0", "0", "0"},
      {59, "59s", "59\u00a0second", "59s", "[ff503c]1min[-]"},
      {61, "1min", "1\u00a0minute 1\u00a0second", "1min1s", "[ff503c]1min[-]"},
      {3600, "1h", "1\u00a0hour 0\u00a0minute", "1h0min0s", "[ffa046]1h[-]"},
      {86400, "1d", "1\u00a0day 0\u00a0hour", "1d0h0min0s", "[ffffff]1d[-]"},
      {90061, "1d", "1\u00a0day 1\u00a0hour", "1d1h1min1s", "[ffffff]1d1h[-]"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(GameUtil::FormatTimerToString(c.time), c.single);
    EXPECT_EQ(GameUtil::FormatTimerToStringEx(c.time), c.pair);
    EXPECT_EQ(GameUtil::FormatTimerToNormalStringEx(c.time), c.full);
    EXPECT_EQ(GameUtil::FormatTimerToStringEx1(c.time, true), c.coloured);
  }
  EXPECT_EQ(GameUtil::FormatTimerToStringEx1(59, false), "1min");
  EXPECT_EQ(GameUtil::CountdownText(3600, false), "1h");
  // Below an hour this is a clock: 3548 = 59 * 60 + 8.
  EXPECT_EQ(GameUtil::CountdownText(3548, false), "59:08");
  EXPECT_EQ(GameUtil::CountdownText(3548, true), "[ff503c]59:08[-]");
}

TEST_F(TimeTextTest, Clocks) {
  // The fixed form always shows minutes, the one with "hhmmss" hours as well; zero is a plain 0 in
  // all three. Hours go on past 24 instead of becoming days.
  const struct {
    std::int64_t time;
    std::string_view clock, fixed, hours;
  } cases[] = {
      {0, "0", "0", "0"},
      {5, "05", "00:05", "0:00:05"},
      {61, "01:01", "01:01", "0:01:01"},
      {3661, "1:01:01", "1:01:01", "1:01:01"},
      {90000, "25:00:00", "25:00:00", "25:00:00"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(GameUtil::FormatTimerToStringClock(c.time), c.clock);
    EXPECT_EQ(GameUtil::FormatTimerToStringClockFixed(c.time), c.fixed);
    EXPECT_EQ(GameUtil::FormatTimerToStringClock(c.time, "hhmmss"), c.hours);
  }
  // The argument is in milliseconds: 65030 is 1 minute, 5 seconds and 3 hundredths.
  EXPECT_EQ(GameUtil::FormatTtimeToRaceString(65030), "01:05.03'");  // not ".3", which would look like more than ".20"
  EXPECT_EQ(GameUtil::FormatTtimeToRaceString(0), "00:00.00'");
  EXPECT_EQ(GameUtil::FormatTtimeToRaceString(6000000), "100:00.00'");
}

TEST_F(TimeTextTest, Countdowns) {
  GlobalDatas::Datas().SetCurServerTime(1700000000);
  // 3700 seconds are 1 hour, 1 minute and 40 seconds; only the two largest units are shown.
  EXPECT_EQ(GameUtil::IntervalTimer(1700000000 + 3700), "1h1min");
  EXPECT_EQ(GameUtil::IntervalTimer(1700000000), "0");
  EXPECT_EQ(GameUtil::IntervalTimer(1700000000 - 30), "-30s");
  // -1 is no moment in the past, which would give a negative duration, but stands for no time at
  // all.
  EXPECT_EQ(GameUtil::IntervalTimer(-1), "0");

  // Both moments are read before the steps. After 4 seconds 10 - 4 = 6 remain of one delay and 3 -
  // 4 = -1 of the other.
  const double end = GlobalDatas::Datas().CurGameTime() + 10, start = GameManager::RealtimeSinceStartup();
  game.Step(4);
  EXPECT_NEAR(GameUtil::RealtimeDelayTimer(end), 6, 1e-6);
  EXPECT_NEAR(GameUtil::RealtimeDelayTimer(3, start), -1, 1e-6);
  game.Step(7);
  // 11 seconds have passed, one too many: this form stops at zero, while the one with a start goes
  // below it.
  EXPECT_EQ(GameUtil::RealtimeDelayTimer(end), 0);
}

TEST(LocalTime, FollowsTheRulesOfItsDate) {
  const TestGame game;
  const InTimeZone zone(kBerlin);
  const struct {
    std::int64_t unixTime;
    int hour;
    const char* text;
  } cases[] = {
      {1704110400, 13, "2024-01-01 13:00:00"},
      {1719835200, 14, "2024-07-01 14:00:00"},
      {4102488000, 13, "2100-01-01 13:00:00"},  // more seconds than 32 bits hold
  };
  for (const auto& c : cases) {
    std::tm date = GameUtil::GetTime(c.unixTime);
    EXPECT_EQ(date.tm_hour, c.hour) << c.text;
    // The conversion has to ignore this flag and apply the rules of the date; taken literally, it
    // would move the July case by an hour.
    date.tm_isdst = 0;  // as in a date that was put together by hand
    EXPECT_EQ(GameUtil::ConvertDateTimeInt(date), c.unixTime) << c.text;
    EXPECT_EQ(GameUtil::ConvertStringToUnix(c.text), c.unixTime);
  }
  // A text that is no date gives 0.
  EXPECT_EQ(GameUtil::ConvertStringToUnix("soon"), 0);
  // Zero has no day and gives -1; otherwise whole days count, so 5 seconds more than three days
  // are still 3.
  EXPECT_EQ(GameUtil::FormatTimerToDayIndex(0), -1);
  EXPECT_EQ(GameUtil::FormatTimerToDayIndex(86400 * 3 + 5), 3);
}

}  // namespace
