#include "tables/dates.h"

#include "base/Number.h"

std::optional<std::tm> ReadCalendarDate(std::string_view text) {
  constexpr std::string_view kForm = "0000-00-00 00:00:00";
  if (text.size() != kForm.size()) return {};
  for (std::size_t i = 0; i < text.size(); ++i)
    if (kForm[i] == '0' ? text[i] < '0' || text[i] > '9' : text[i] != kForm[i]) return {};
  const auto number = [&](std::size_t at, std::size_t size) {
    return ReadNumber<int>(text.substr(at, size)).value_or(0);
  };
  std::tm date{};
  date.tm_year = number(0, 4) - 1900;
  date.tm_mon = number(5, 2) - 1;
  date.tm_mday = number(8, 2);
  date.tm_hour = number(11, 2);
  date.tm_min = number(14, 2);
  date.tm_sec = number(17, 2);
  const std::tm wanted = date;
  timegm(&date);  // changes dates that don't exist, such as the 31st of a short month
  if (date.tm_mon != wanted.tm_mon || date.tm_mday != wanted.tm_mday || wanted.tm_hour > 23 || wanted.tm_min > 59 ||
      wanted.tm_sec > 59)
    return {};
  return date;
}
