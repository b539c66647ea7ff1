#pragma once

#include <cstdint>
#include <ctime>
#include <string>

// The one place that asks the system for the time.
namespace Clock {

inline constexpr std::int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;  // s

// Seconds since an arbitrary start; never goes back, and continues while the computer sleeps. Keep it in double: a
// float has steps of 2 ms after 5 h.
double Now();

// Wall clock: milliseconds since 1970-01-01 UTC, and the calendar of the player's time zone.
std::int64_t UnixMilliseconds();
inline std::int64_t UnixTime() { return UnixMilliseconds() / 1000; }
std::tm LocalDate(std::int64_t unixTime);
inline std::tm LocalDate() { return LocalDate(UnixTime()); }
std::string LocalText();  // now, for people: "2024-01-31 18:00:05 123"

// For headless runs and tests: both clocks stop until `Advance` moves them.
class Stepped {
public:
  explicit Stepped(std::int64_t unixTime = 1700000000);
  ~Stepped();
  Stepped(const Stepped&) = delete;
  Stepped& operator=(const Stepped&) = delete;
  void Advance(double seconds);
  void SetUnixTime(std::int64_t unixTime);
};

}  // namespace Clock
