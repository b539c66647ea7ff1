#pragma once

#include "base/Clock.h"

#include <cstdint>
#include <ctime>

namespace localserver {

// The local midnight after so many days, in Unix time: 1 is the next one.
inline std::int64_t Midnight(int days) {
  std::tm date = Clock::LocalDate();
  date.tm_mday += days;
  date.tm_hour = date.tm_min = date.tm_sec = 0;
  date.tm_isdst = -1;
  return std::int64_t(std::mktime(&date));
}

}  // namespace localserver
