#include "base/Clock.h"

#include <atomic>

namespace Clock {
namespace {

double Seconds(clockid_t clock) {
  std::timespec t{};
  clock_gettime(clock, &t);
  return double(t.tv_sec) + double(t.tv_nsec) * 1e-9;
}

constinit std::atomic<bool> sStepped = false;
constinit std::atomic<double> sNow = 0;
constinit std::atomic<double> sUnix = 0;

}  // namespace

double Now() { return sStepped ? sNow.load() : Seconds(CLOCK_BOOTTIME); }

std::int64_t UnixMilliseconds() {
  if (sStepped) return std::int64_t(sUnix * 1000 + 0.5);
  std::timespec t{};
  clock_gettime(CLOCK_REALTIME, &t);
  return std::int64_t(t.tv_sec) * 1000 + t.tv_nsec / 1000000;
}

std::tm LocalDate(std::int64_t unixTime) {
  const std::time_t time = unixTime;
  std::tm date{};
  localtime_r(&time, &date);
  return date;
}

Stepped::Stepped(std::int64_t unixTime) {
  sNow = 1000;
  sUnix = double(unixTime);
  sStepped = true;
}
Stepped::~Stepped() { sStepped = false; }
void Stepped::Advance(double seconds) {
  sNow = sNow + seconds;
  sUnix = sUnix + seconds;
}
void Stepped::SetUnixTime(std::int64_t unixTime) { sUnix = double(unixTime); }

}  // namespace Clock
