#include "base/Clock.h"

#include "base/Format.h"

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

std::string LocalText() {
  const std::int64_t now = UnixMilliseconds();
  const std::tm date = LocalDate(now / 1000);
  return Format("{0:0000}-{1:00}-{2:00} {3:00}:{4:00}:{5:00} {6:000}", date.tm_year + 1900, date.tm_mon + 1,
                date.tm_mday, date.tm_hour, date.tm_min, date.tm_sec, now % 1000);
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
