#include "tables/dates.h"

#include "base/Number.h"

#include <algorithm>
#include <iterator>

std::optional<std::tm> ReadCalendarDate(std::string_view text) {
  // Year, month, day, hour, minute and second, with what may stand behind each.
  constexpr std::string_view kBehind[] = {"-/", "-/", " T", ":", ":", ""};
  constexpr std::size_t kDay = 3, kAll = std::size(kBehind);
  int numbers[kAll] = {};
  std::size_t count = 0;
  for (std::size_t at = 0; at < text.size(); ++count) {
    const std::size_t end = std::min(text.find_first_not_of("0123456789", at), text.size());
    const auto number = count < kAll && end - at <= 4 ? ReadNumber<int>(text.substr(at, end - at)) : std::nullopt;
    if (!number || (end < text.size() && (kBehind[count].find(text[end]) == text.npos || end + 1 == text.size())))
      return {};
    numbers[count] = *number;
    at = end + 1;
  }
  if (count < kDay || count == kDay + 1 || numbers[0] < 1000) return {};
  std::tm date{};
  date.tm_year = numbers[0] - 1900;
  date.tm_mon = numbers[1] - 1;
  date.tm_mday = numbers[2];
  date.tm_hour = numbers[3];
  date.tm_min = numbers[4];
  date.tm_sec = numbers[5];
  const std::tm wanted = date;
  timegm(&date);  // changes dates that don't exist, such as the 31st of a short month
  if (date.tm_mon != wanted.tm_mon || date.tm_mday != wanted.tm_mday || wanted.tm_hour > 23 || wanted.tm_min > 59 ||
      wanted.tm_sec > 59)
    return {};
  return date;
}
