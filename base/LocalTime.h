#pragma once

#include "base/Clock.h"

#include <cstdint>
#include <ctime>

namespace Clock {

// The reverse of LocalDate, for a time zone that is `ahead(unixTime)` seconds ahead of UTC. Fields may be outside of
// their range, such as the 32nd. When clocks are set back, an hour comes twice: this is the first one. When they are
// set forward, an hour is missing: its moments count as those of the next one. So each day begins once, and within
// itself, also where clocks change at midnight; std::mktime would choose one of the two by its previous call.
template <class Ahead> std::int64_t TimeOf(std::tm date, const Ahead& ahead) {
  const std::int64_t there = timegm(&date);  // as if it were UTC
  const std::int64_t before = ahead(there - kDay), after = ahead(there + kDay);
  const bool hasChanged = ahead(there - before) != before && ahead(there - after) == after;
  return there - (hasChanged ? after : before);
}
inline std::int64_t TimeOf(const std::tm& date) {
  return TimeOf(date, [](std::int64_t time) { return std::int64_t(LocalDate(time).tm_gmtoff); });
}

}  // namespace Clock
