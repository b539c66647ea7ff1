/*
 * Rewrites server hours in texts as the player's local time. Fill finds the bracketed gaps, Hour
 * parses and converts them, and a gap that Hour doesn't recognise stays as it is, brackets
 * included.
 */
#include "ui/language/ServerHours.h"

#include "base/Number.h"
#include "core/util/ServerCalendar.h"
#include "core/util/TimeText.h"
#include "ui/language/StringMessageLoc.h"

#include <optional>

namespace {

// "1 00:00 Monday" without its brackets. Nothing for a gap of another kind, such as "id=1|type=int".
std::optional<std::string> Hour(std::string_view gap) {
  constexpr std::string_view kDay = "0 ", kHour = "00:00";
  constexpr int kWeek = 7;
  std::optional<int> weekday;
  if (gap.size() > kDay.size() && gap[1] == ' ') {
    weekday = ReadNumber<int>(gap.substr(0, 1));
    gap.remove_prefix(kDay.size());
  }
  const std::string_view time = gap.substr(0, kHour.size());
  const auto hour = ReadNumber<int>(time.substr(0, 2));
  // Only full hours pass: "17:30" is left alone.
  if (time.size() != kHour.size() || !time.ends_with(":00") || !hour) return {};
  // In the server's own zone the words after the time win: "00:00 midnight" gives "midnight",
  // while "17:00" gives itself.
  if (ServerCalendar::IsPlayers())
    return std::string(gap.size() > time.size() + 1 ? gap.substr(time.size() + 1) : time);
  // Days until the next such weekday, 0 to 6: from Wednesday to Monday (1 - 3 + 7) % 7 = 5.
  const int days = weekday ? (*weekday - ServerCalendar::Now().tm_wday + kWeek) % kWeek : 0;
  const std::int64_t at = ServerCalendar::Hour(days, *hour);
  const std::string clock = GameUtil::HourText(at);
  // The weekday comes from the converted time, as the day can differ in the player's zone.
  return weekday ? ServerHours::Weekday(GameUtil::GetTime(at).tm_wday) + " " + clock : clock;
}

}  // namespace

std::string ServerHours::Fill(std::string text) {
  for (std::size_t open = text.find('<'); open != text.npos; open = text.find('<', open + 1)) {
    const std::size_t close = text.find('>', open);
    if (close == text.npos) break;
    if (const auto hour = Hour(std::string_view(text).substr(open + 1, close - open - 1)))
      text.replace(open, close - open + 1, *hour);
  }
  return text;
}

std::string ServerHours::OfToday(std::uint32_t hour) { return GameUtil::HourText(ServerCalendar::Hour(0, int(hour))); }

// `day` must be 0 to 6, as tm_wday is.
std::string ServerHours::Weekday(int day) {
  constexpr const char* kDays[] = {"ID_Sunday",   "ID_Monday", "ID_Tuesday", "ID_Wednesday",
                                   "ID_Thursday", "ID_Friday", "ID_Saturday"};
  return L(kDays[day]);
}
