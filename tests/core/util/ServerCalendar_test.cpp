// Players in another time zone than their server.
#include "core/util/ServerCalendar.h"

#include "activities/phone/PhoneMakerScreens.h"
#include "activities/tasks/TaskMainUILogic.h"
#include "base/Clock.h"
#include "core/setting/TodayKey.h"
#include "core/util/TimeText.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/TimeZone.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "state/activities/career/CareerManager.h"
#include "state/match/pve/OpeningTimes.h"
#include "state/match/pve/PVEDataManager.h"
#include "tables/helpers.h"
#include "tests/core/TestGame.h"
#include "tests/rig/InTimeZone.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_TEAM;

constexpr std::int64_t kNewYear = 1704063600;  // Monday, 2024-01-01 00:00 in Berlin; Sunday, 18:00 in New York
using Clock::kDay, Clock::kHour;

// The server's offsets are always read under Berlin's rules, even when the player is in New York.
std::vector<PROTO_ROOM_MAIN::TUtcOffset> ZoneOfBerlin() {
  const InTimeZone zone(kBerlin);
  return localserver::TimeZone();
}

// DayID 1 is Monday; the opening times are whole hours of the server's day, with 24 as its end.
TDayModel Monday(std::uint32_t mode, std::uint32_t begin, std::uint32_t end) {
  return {.DayID = 1, .Model = mode, .OpenTime = {{.ID = 1, .BeginTime = begin, .EndTime = end}}};
}

// Runs the same moment for a player in Berlin, where the server is, and for one in New York, six
// hours behind. Hours must appear in the player's time, while days, seasons and resets follow the
// server.
TEST(ServerCalendar, PlayersReadTheirOwnHoursAndTheServersDays) {
  constexpr std::uint32_t kEvening = 11, kAllDay = 4, kAlways = 9;
  // Functions instead of values, because the cases are built before any PlayerRig exists and the
  // list is only filled once the calendar arrives.
  const auto week = [] { return std::span<const TDayModel>(PVEDataManager::Ins().S_DayModelList); };
  const auto hours = [&](std::uint32_t mode) {
    const TDayModel* today = PVEDataManager::Ins().GetDayModeByBattleMode(mode);
    return today ? OpeningTimes::Hours(week(), *today) : "not today";
  };
  // Each case is run in both zones. The server's midnight is 18:00 in New York, so a whole day,
  // which needs no text in Berlin, reads 18:00–18:00 there. Lengths of time, such as the 17 hours
  // to the next opening, are equal in both.
  const struct {
    const char* what;
    std::function<std::string(PlayerRig&)> shown;
    const char *berlin, *newYork;
  } cases[] = {
      {"a moment", [](PlayerRig&) { return GameUtil::HourText(kNewYear + kHour / 2); }, "00:30", "18:30"},
      {"hours of a mode", [&](PlayerRig&) { return hours(kEvening); }, "17:00–24:00 open", "11:00–18:00 open"},
      {"a whole day", [&](PlayerRig&) { return hours(kAllDay); }, "", "18:00–18:00 open"},
      {"a mode that never closes", [&](PlayerRig&) { return hours(kAlways); }, "", ""},
      {"days of a mode", [&](PlayerRig&) { return OpeningTimes::Days(week(), kAllDay, kNewYear); }, "Monday", "Sunday"},
      {"its next opening",
       [&](PlayerRig&) { return std::to_string((*OpeningTimes::Next(week(), kEvening, kNewYear) - kNewYear) / kHour); },
       "17", "17"},
      {"new tasks",
       [](PlayerRig& ui) {
         UISubsystem::PushUIPlugin<TaskMainUILogic>();
         // It is half past midnight on the server, so 23:30 remains until the next reset, wherever
         // the player is.
         ui.Step(0.5);
         return ui.Text("TaskLeft").substr(0, 18);
       },
       "New tasks in 23:30", "New tasks in 23:30"},
      {"an hour in a text", [](PlayerRig&) { return L("ID_Act_FuelText").substr(46); },
       "from 12:00 to 14:00 and from 18:00 to 23:00.", "from 06:00 to 08:00 and from 12:00 to 17:00."},
      {"midnight", [](PlayerRig&) { return L("ID_DayGiftReset"); }, "New gifts come at midnight",
       "New gifts come at 18:00"},
      {"a weekday", [](PlayerRig&) { return Format(L("ID_CheaperUntilMonday"), 5); }, "Until Monday (was 5)",
       "Until Sunday 18:00 (was 5)"},
      {"the day to sign in", [](PlayerRig&) { return std::to_string(OppoSignItem::Today()); }, "1", "1"},
      {"what was dismissed for today", [](PlayerRig&) { return TodayKey("Offer"); }, "720240101Offer",
       "720240101Offer"},
      {"the season",
       [](PlayerRig&) {
         // New York still has 31 December, yet the season is already that of January.
         const Seasons* now = CareerManager::Ins().GetCurSeason();
         return now ? Format("{0}/{1}", now->Year(), now->Month()) : "none";
       },
       "2024/1", "2024/1"},
      {"a date of a table",
       [](PlayerRig&) { return std::to_string(GameUtil::ConvertStringToUnix("2024-01-01 00:00:00") - kNewYear); }, "0",
       "0"},
  };
  for (const bool abroad : {false, true}) {
    // Declared before the rig, so the zone is in force while the rig is built, used and destroyed.
    const InTimeZone zone(abroad ? kNewYork : kBerlin);
    PlayerRig ui;
    // Carries the clock and the zone of the server: Monday 00:30 in Berlin, Sunday 18:30 in New
    // York.
    ui.Receive(PROTO_ROOM_MAIN::TSM_READY{.serverid = 1,
                                          .version = "1.0",
                                          .servertime = std::uint32_t(kNewYear + kHour / 2),
                                          .utc_offsets = ZoneOfBerlin()});
    // The key for today starts with this id, then has the server's date: 7 and 20240101.
    GlobalDatas::Datas().Uid = "7";
    TSM_TEAM_PVEMODEL calendar{.Model = 0, .DayModel = {Monday(kEvening, 17, 24), Monday(kAllDay, 0, 24)}};
    // One entry for each day of the week makes a mode that never closes; emplace_back returns the
    // new entry, whose day is then replaced.
    for (std::uint32_t day = 0; day < 7; ++day) calendar.DayModel.emplace_back(Monday(kAlways, 0, 24)).DayID = day;
    ui.Receive(std::move(calendar));
    for (const auto& one : cases) EXPECT_EQ(one.shown(ui), abroad ? one.newYork : one.berlin) << one.what;
  }
}

TEST(ServerCalendar, KnowsWhenClocksChange) {
  const InTimeZone berlin(kBerlin);
  const TestGame game;
  ServerCalendar::SetZone(localserver::TimeZone());
  int wrong = 0;
  // Compares every hour of about sixteen years with the local clock. Mismatches are counted, as up
  // to 140160 separate failures would be unreadable.
  for (std::int64_t time = kNewYear - 8 * 365 * kDay; time < kNewYear + 8 * 365 * kDay; time += kHour) {
    const std::tm date = ServerCalendar::Date(time), right = Clock::LocalDate(time);
    // When clocks go back, an hour has the same number as the one before or after it. Its date
    // then stands for two moments, so only the way from time to date is checked, not the way back.
    const bool isTwice = Clock::LocalDate(time + kHour).tm_hour == right.tm_hour ||
                         Clock::LocalDate(time - kHour).tm_hour == right.tm_hour;
    wrong += date.tm_hour != right.tm_hour || date.tm_mday != right.tm_mday || date.tm_wday != right.tm_wday ||
             (!isTwice && ServerCalendar::Time(date) != time);
  }
  EXPECT_EQ(wrong, 0);
}

// Also where clocks change at midnight, which then is missing or comes twice.
TEST(ServerCalendar, EachDayBeginsOnceAndWithinItself) {
  const TestGame game;
  const char* const zones[] = {kBerlin, kNewYork,
                               "EET-2EEST,M4.5.5/0,M10.5.4/24",  // Cairo: from 0:00 to 1:00, from 24:00 to 23:00
                               "CST5CDT,M3.2.0/0,M11.1.0/1"};    // Havana: from 0:00 to 1:00, from 1:00 to 0:00
  for (const char* rules : zones) {
    const InTimeZone zone(rules);
    ServerCalendar::SetZone(localserver::TimeZone());
    const auto day = [](std::int64_t time) { return Clock::LocalDate(time).tm_yday; };
    int wrong = 0;
    // Half-hour steps through all 366 days of 2024.
    for (std::int64_t time = kNewYear; time < kNewYear + 366 * kDay; time += kHour / 2) {
      // The start of the day that holds this time, and the start of the next.
      const std::int64_t begin = localserver::Midnight(0, time), end = localserver::Midnight(1, time);
      // The time must lie in [begin, end). The seconds begin and end - 1 belong to its day, begin
      // - 1 and end do not. Asking for hour 0 of today and of tomorrow has to give the same two
      // moments.
      wrong += time < begin || end <= time || day(begin) != day(time) || day(end - 1) != day(time) ||
               day(begin - 1) == day(time) || day(end) == day(time) || ServerCalendar::Hour(0, 0, time) != begin ||
               ServerCalendar::Hour(1, 0, time) != end;
    }
    EXPECT_EQ(wrong, 0) << rules;
  }
}

TEST(ServerCalendar, HoursThatComeTwiceOrNotAtAll) {
  // The clocks show one hour between the last two dates, but 7200 seconds pass, because the hour
  // from 2 to 3 comes twice.
  const struct {
    const char *what, *date;
    std::int64_t unixTime;
  } cases[] = {{"missing: 3:30 in summer time", "2027-03-28 02:30:00", 1806197400},
               {"the first of two", "2026-10-25 02:30:00", 1792888200},
               {"after both", "2026-10-25 03:30:00", 1792895400}};
  const InTimeZone berlin(kBerlin);
  const TestGame game;
  // First without a server zone, then with one: the order matters, as the zone stays set. Both
  // readers of dates must agree either way.
  for (const bool zoneIsKnown : {false, true}) {
    if (zoneIsKnown) ServerCalendar::SetZone(localserver::TimeZone());
    for (const auto& one : cases) {
      EXPECT_EQ(GameUtil::ConvertStringToUnix(one.date), one.unixTime) << one.what;
      EXPECT_EQ(ReadDate(one.date), one.unixTime) << one.what;
    }
  }
}

}  // namespace
