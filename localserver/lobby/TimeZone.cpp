/*
 * Finds the changes of the machine's UTC offset by comparing it from week to week, then halving
 * the week in which it differs until the exact second is known.
 */
#include "localserver/lobby/TimeZone.h"

#include "base/Clock.h"

#include <cstdint>

std::vector<PROTO_ROOM_MAIN::TUtcOffset> localserver::TimeZone() {
  constexpr std::int64_t kWeek = 7 * Clock::kDay, kSpan = 522 * kWeek;  // two changes are never closer than a week
  const auto offset = [](std::int64_t time) { return std::int32_t(Clock::LocalDate(time).tm_gmtoff); };
  const std::int64_t now = Clock::UnixTime();
  // Beginning at 0, the first entry also covers the time before the span that is searched.
  std::vector<PROTO_ROOM_MAIN::TUtcOffset> all{{.Begin = 0, .Seconds = offset(now - kSpan)}};
  for (std::int64_t week = now - kSpan; week < now + kSpan; week += kWeek) {
    if (offset(week + kWeek) == all.back().Seconds) continue;
    std::int64_t before = week, after = week + kWeek;
    // `before` keeps the old offset and `after` another one, so at a distance of one second
    // `after` is where the new offset begins. A week of 604,800 s takes at most 20 halvings.
    while (after - before > 1) {
      const std::int64_t middle = (before + after) / 2;
      (offset(middle) == all.back().Seconds ? before : after) = middle;
    }
    all.push_back({.Begin = std::uint32_t(after), .Seconds = offset(after)});
  }
  return all;
}
