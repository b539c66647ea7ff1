#pragma once

#include "base/LocalTime.h"

#include <cstdint>
#include <ctime>

namespace localserver {

// Unix time of this local hour, `days` after the day of `after`.
inline std::int64_t LocalHour(int days, int hour, std::int64_t after = Clock::UnixTime()) {
  std::tm date = Clock::LocalDate(after);
  date.tm_mday += days;
  date.tm_hour = hour;
  date.tm_min = date.tm_sec = 0;
  return Clock::TimeOf(date);
}

// The midnight at which that day begins: 1 is the next one.
inline std::int64_t Midnight(int days, std::int64_t after = Clock::UnixTime()) { return LocalHour(days, 0, after); }

// The games' clocks are behind the server's by the time that its message took, at most this many seconds. What begins
// or ends is announced that much later: a game that compares it with its own clock would still show yesterday.
inline constexpr std::int64_t kBehind = 2;

// Whether what comes at certain hours has come for the one that began at `begin`; `last` is the last one for which it
// did. A clock that was set back repeats no hour; one that was ahead by more than two days is forgotten, as by
// Lobby::Day.
inline bool HasCome(std::int64_t last, std::int64_t begin) { return begin <= last && last <= begin + 2 * Clock::kDay; }

}  // namespace localserver
