#pragma once

#include "base/Clock.h"

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

// Dates, durations and countdowns, and their texts. Durations are seconds; below 1 their text is "0".
namespace GameUtil {

// Unix time and the calendar of the player's time zone, by the rules that hold there on that date. What the player
// reads as a moment is in it; days and weeks begin by the server's (ServerCalendar.h).
inline std::tm GetTime(std::int64_t unixTime) { return Clock::LocalDate(unixTime); }
// "2024-01-31", with "ID_DateSlashes" "2024/01/31", with "ID_DateShort" "01/31"; or as the player's language writes
// both.
std::string DateText(std::int64_t unixTime, std::string_view form = "ID_Date");
std::string HourText(std::int64_t unixTime);  // "18:05"
std::int64_t ConvertDateTimeInt(std::tm date);
// "2024-01-31 18:00:00" in a table, which means the server's time zone. 0 for any other text.
std::int64_t ConvertStringToUnix(std::string_view text);

// Seconds left until a moment on GlobalDatas::CurGameTime; 0 when it has passed.
double RealtimeDelayTimer(double endTime);
// Seconds left of a span that began at that moment of GameManager::RealtimeSinceStartup; negative when it has run out.
double RealtimeDelayTimer(double span, double startTime);

// Two hours and three seconds are, in the player's language:
std::string FormatTimerToString(std::int64_t time);    // "2h"
std::string FormatTimeLeft(std::int64_t time);         // "3h": rounded up, at least "1min"
std::string FormatTimerToStringEx(std::int64_t time);  // "2 h 0 min", where other languages have room for "2 giờ"
// "1d2h", and below a day the largest unit alone, at least "1min". In colours that warn when little is left.
std::string FormatTimerToStringEx1(std::int64_t time, bool bDefaultFormatColor);
std::string CountdownText(std::int64_t time, bool bDefaultFormatColor);  // the same, but in the last hour "59:08"
std::string IntervalTimer(std::int64_t endTime);  // "2h0min" until that moment of the server's clock

// "25:01:01", "01:01", "59"; the fixed one "00:59". With the format "hhmmss" the hours are always there.
std::string FormatTimerToStringClock(std::int64_t time, std::string_view format = {});
std::string FormatTimerToStringClockFixed(std::int64_t time, std::string_view format = {});
std::string FormatTtimeToRaceString(std::int64_t milliseconds);  // "01:05.30'"

// ---- Nothing in the game calls what follows.
constexpr std::int64_t FormatTimerToDayIndex(std::int64_t unixTime) {
  return unixTime < 1 ? -1 : unixTime / Clock::kDay;
}
std::string FormatTimerToNormalStringEx(std::int64_t time);  // "2h0min3s"

}  // namespace GameUtil
