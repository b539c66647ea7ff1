/*
 * Turns the server's weekly calendar of special modes into the next opening and into texts for the
 * player. BeginOf makes a moment of a weekday and an hour, and both Next and Days work with these
 * moments. DayID counts like tm_wday, from 0 for Sunday; these two skip entries from 7 on.
 */
#include "state/match/pve/OpeningTimes.h"

#include "base/Format.h"
#include "core/util/ServerCalendar.h"
#include "core/util/TimeText.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/ServerHours.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <set>
#include <vector>

using namespace PROTO_TEAM;

namespace {

constexpr std::uint32_t kDays = 7;

// A day without hours is open as a whole.
std::vector<TDayOpenTime> HoursOf(const TDayModel& day) {
  return day.OpenTime.empty() ? std::vector{TDayOpenTime{.BeginTime = 0, .EndTime = 24}} : day.OpenTime;
}
bool IsWholeDay(const TDayOpenTime& window) { return window.BeginTime == 0 && window.EndTime == 24; }

// When the window of that weekday begins: today, or else on the next one.
std::int64_t BeginOf(const TDayModel& day, const TDayOpenTime& window, std::int64_t now, int weeks = 0) {
  // Adding 7 keeps the remainder from being negative: from Friday (5) to Monday (1) it is (1 - 5 +
  // 7) % 7 = 3. For today's weekday it is 0, even if the window has already begun.
  const int ahead = (int(day.DayID) - ServerCalendar::Date(now).tm_wday + 7) % 7;
  return ServerCalendar::Hour(ahead + 7 * weeks, int(window.BeginTime), now);
}

}  // namespace

std::optional<std::int64_t> OpeningTimes::Next(std::span<const TDayModel> week, std::uint32_t mode, std::int64_t now) {
  std::optional<std::int64_t> next;
  for (const TDayModel& day : week) {
    if (day.Model != mode || day.DayID >= kDays) continue;
    // Two weeks are tried because today's window may have begun: if a mode opens on Mondays at
    // 10:00, then on Monday at 11:00 only the second week gives a time after now.
    for (const TDayOpenTime& window : HoursOf(day))
      for (const int weeks : {0, 1}) {
        const std::int64_t at = BeginOf(day, window, now, weeks);
        if (at > now && (!next || at < *next)) next = at;
      }
  }
  return next;
}

std::string OpeningTimes::Days(std::span<const TDayModel> week, std::uint32_t mode, std::int64_t now) {
  std::set<int> open;  // from Monday, with which the game's week begins
  // The weekday comes from the moment of opening, not from DayID, as the player's date may differ
  // from the server's. Monday's 1 becomes 0 and Sunday's 0 becomes 6, so the set sorts Sunday
  // last.
  for (const TDayModel& day : week)
    if (day.Model == mode && day.DayID < kDays)
      for (const TDayOpenTime& window : HoursOf(day))
        open.insert((GameUtil::GetTime(BeginOf(day, window, now)).tm_wday + 6) % int(kDays));
  if (open.size() == kDays) return L("ID_EveryDay");
  std::string text;
  for (const int day : open) AppendAnd(text, ServerHours::Weekday((day + 1) % int(kDays)));
  return text;
}

std::string OpeningTimes::Hours(std::span<const TDayModel> week, const TDayModel& today) {
  const auto text = [](const auto& windows, const char* what) {
    std::string hours;
    for (const TDayOpenTime& window : windows) {
      const std::string begin = ServerHours::OfToday(window.BeginTime), end = ServerHours::OfToday(window.EndTime),
                        midnight = "00:00";
      // From midnight to midnight there is nothing to tell. An end at midnight alone is written as
      // 24:00, so a window doesn't seem to end before it begins.
      if (begin == midnight && end == midnight) continue;
      hours += Format(hours.empty() ? "{0}–{1}" : " {0}–{1}", begin, end == midnight ? "24:00" : end);
    }
    return hours.empty() ? hours : Format(L(what), hours);
  };
  const std::string hot = text(today.HotTime, "ID_HotActiveOpen");
  if (!hot.empty()) return hot;
  // The test for midnight in text isn't enough: in another time zone, a whole day of the server
  // may read 08:00–08:00.
  const bool isAlways = std::ranges::count_if(week, [&today](const TDayModel& day) {
                          return day.Model == today.Model && std::ranges::any_of(HoursOf(day), IsWholeDay);
                        }) == kDays;
  return isAlways ? "" : text(HoursOf(today), "ID_item_use");
}

bool OpeningTimes::IsHot(const TDayModel& today) {
  const auto hour = std::uint32_t(ServerCalendar::Now().tm_hour);
  // The end is excluded: from 12 to 14, the bonus runs at 13:59 but not at 14:00.
  return std::ranges::any_of(today.HotTime,
                             [hour](const TDayOpenTime& one) { return hour >= one.BeginTime && hour < one.EndTime; });
}
