/*
 * Writes moments and spans of time, in seconds unless said otherwise, as texts for the player.
 * Dates and hours follow the player's clock, but calendar dates given as text are read in the
 * server's zone. Spans are written either by Units, with named units, or by ClockText, with
 * colons; the public functions choose how many units, the rounding and the colour.
 */
#include "core/util/TimeText.h"

#include "base/Format.h"
#include "base/LocalTime.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/state/GlobalDatas.h"
#include "core/util/ServerCalendar.h"
#include "tables/dates.h"

#include <algorithm>

namespace GameUtil {
namespace {

using Clock::kDay, Clock::kHour, Clock::kMinute;

// In the colour that warns, by the time that is left.
std::string Coloured(std::int64_t time, std::string_view text) {
  // White from a day up, orange from an hour up, red below.
  return Format("[{0}]{1}[-]", time >= kDay ? "ffffff" : time >= kHour ? "ffa046" : "ff503c", text);
}

// Up to `count` units, beginning with the largest one that isn't 0. With spaces there is room for their longer names;
// a line doesn't end between a number and its unit.
std::string Units(std::int64_t time, int count, bool spaced = false) {
  // Days are unlimited, while the others are what the larger unit leaves: 90061 seconds are 1 day,
  // 1 hour, 1 minute and 1 second.
  const struct {
    std::int64_t value;
    std::string_view shortName, name;
  } units[] = {{time / kDay, "ID_TimeDay", "ID_Day"},
               {time / kHour % 24, "ID_TimeHour", "ID_Hour"},
               {time / kMinute % 60, "ID_TimeMinute", "ID_Minute"},
               {time % kMinute, "ID_TimeSecond", "ID_Second"}};
  const std::string pair = spaced ? Services::Ins().L("ID_TimeSpaced") : "{0}{1}";  // Chinese has no spaces
  // The pattern serves twice: with the blank made non-breaking it joins a number to its unit, and
  // unchanged it joins one such pair to the next, where a line may end.
  std::string kept = pair;
  if (const auto blank = kept.find(' '); blank != std::string::npos) kept.replace(blank, 1, "\u00a0");
  std::string text;
  // The search leaves out the seconds, so they are the fallback if all larger units are 0. Zeros
  // after the first unit are shown and counted: 3605 with two units gives 1 hour and 0 minutes.
  auto unit = std::find_if(std::begin(units), std::end(units) - 1, [](const auto& u) { return u.value != 0; });
  for (; unit != std::end(units) && count > 0; ++unit, --count) {
    const std::string one = Format(kept, unit->value, Services::Ins().L(spaced ? unit->name : unit->shortName));
    text = text.empty() ? one : Format(pair, text, one);
  }
  return text;
}

std::string ClockText(std::int64_t time, bool hours, bool minutes) {
  if (time < 1) return "0";
  const std::int64_t minute = time / kMinute % 60, second = time % kMinute;
  // Hours don't wrap into days: 90000 gives "25:00:00". `hours` forces this form for short spans
  // too, so 45 gives "0:00:45".
  if (hours || time >= kHour) return Format("{0}:{1:00}:{2:00}", time / kHour, minute, second);
  if (minutes || minute > 0) return Format("{0:00}:{1:00}", minute, second);
  return Format("{0:00}", second);
}

}  // namespace

std::string DateText(std::int64_t unixTime, std::string_view form) {
  const std::tm date = GetTime(unixTime);
  // The language's text decides the order of year, month and day, which are {0}, {1} and {2}.
  return Format(Services::Ins().L(form), date.tm_year + 1900, Format("{0:00}", date.tm_mon + 1),
                Format("{0:00}", date.tm_mday));
}

std::string HourText(std::int64_t unixTime) {
  const std::tm date = GetTime(unixTime);
  return Format("{0:00}:{1:00}", date.tm_hour, date.tm_min);
}

std::int64_t ConvertDateTimeInt(std::tm date) { return Clock::TimeOf(date); }

std::int64_t ConvertStringToUnix(std::string_view text) {
  // A text that can't be read as a date gives 0.
  const auto date = ReadCalendarDate(text);
  return date ? ServerCalendar::Time(*date) : 0;
}

double RealtimeDelayTimer(double endTime) { return std::max(0.0, endTime - GlobalDatas::Datas().CurGameTime()); }
// Measures by the time since startup instead of the game time, and goes below 0 once the span is
// over: 5 seconds begun 7 seconds ago give -2.
double RealtimeDelayTimer(double span, double startTime) {
  return span < 0 ? 0 : span - (GameManager::RealtimeSinceStartup() - startTime);
}

std::string FormatTimerToString(std::int64_t time) { return time < 1 ? "0" : Units(time, 1); }
std::string FormatTimeLeft(std::int64_t time) {
  // Rounds up, so that the text never promises less than is left: 25 hours give 2 days, and 30
  // seconds give 1 minute. 86399 seconds round to 24 hours, which Units then writes as 1 day.
  const std::int64_t unit = time > kDay ? kDay : time > kHour ? kHour : kMinute;
  return FormatTimerToString((time + unit - 1) / unit * unit);
}
std::string FormatTimerToStringEx(std::int64_t time) { return time < 1 ? "0" : Units(time, 2, true); }
std::string FormatTimerToNormalStringEx(std::int64_t time) { return time < 1 ? "0" : Units(time, 4); }

std::string FormatTimerToStringEx1(std::int64_t time, bool bDefaultFormatColor) {
  if (time < 1) return "0";
  // Leftover minutes are ignored: a day and a half hour shows one unit, a day and one hour shows
  // two.
  const bool wholeDays = time / kHour % 24 == 0;
  // Less than a minute is shown as one minute, while the colour still follows the real time.
  const std::string text = Units(std::max(time, kMinute), time >= kDay && !wholeDays ? 2 : 1);
  return bDefaultFormatColor ? Coloured(time, text) : text;
}
std::string CountdownText(std::int64_t time, bool bDefaultFormatColor) {
  // From an hour up the text names units; below, it becomes a clock that shows each second.
  if (time >= kHour) return FormatTimerToStringEx1(time, bDefaultFormatColor);
  const std::string text = FormatTimerToStringClockFixed(time);
  return bDefaultFormatColor ? Coloured(time, text) : text;
}

std::string IntervalTimer(std::int64_t endTime) {
  const std::int64_t left = endTime - GlobalDatas::Datas().CurServerTime();
  return endTime < 0 || left == 0 ? "0" : Units(left, 2);
}

// `format` isn't a pattern: only "hhmmss" has an effect, and it forces the hours. Otherwise the
// length follows the time, so 45 gives "45" here and "00:45" from the fixed variant.
std::string FormatTimerToStringClock(std::int64_t time, std::string_view format) {
  return ClockText(time, format == "hhmmss", false);
}
std::string FormatTimerToStringClockFixed(std::int64_t time, std::string_view format) {
  return ClockText(time, format == "hhmmss", true);
}

std::string FormatTtimeToRaceString(std::int64_t milliseconds) {
  // Hundredths are cut, not rounded, and minutes run on past 59: 83456 gives "01:23.45'".
  return Format("{0:00}:{1:00}.{2:00}'", milliseconds / 60000, milliseconds / 1000 % 60, milliseconds / 10 % 100);
}

}  // namespace GameUtil
