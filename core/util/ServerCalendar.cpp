/*
 * Converts between Unix times and the server's calendar with a table of UTC offsets, each valid
 * from its Begin. SetZone stores the table, Date and Time look up offsets in it, and the other
 * functions build on those two. While the table is empty, both use the player's clock instead.
 */
#include "core/util/ServerCalendar.h"

#include "base/LocalTime.h"
#include "core/state/LoginDatas.h"
#include "core/util/TimeText.h"
#include "protocol/PROTO_ROOM_MAIN.h"

#include <algorithm>
#include <iterator>
#include <utility>

using PROTO_ROOM_MAIN::TUtcOffset;

namespace {

struct ServerZone : LoginDatas<ServerZone> {
  std::vector<TUtcOffset> offsets;

  // Needs a table that isn't empty and is sorted by Begin. With entries from 100 and 200, time 200
  // takes the second and 150 the first; 50, before them all, also takes the first.
  std::int64_t At(std::int64_t unixTime) const {
    const auto later = std::ranges::upper_bound(offsets, unixTime, {}, &TUtcOffset::Begin);
    return (later == offsets.begin() ? later : std::prev(later))->Seconds;
  }
};

std::int64_t ServerNow() { return GlobalDatas::Datas().CurServerTime(); }

}  // namespace

void ServerCalendar::SetZone(std::vector<TUtcOffset> offsets) { ServerZone::Ins().offsets = std::move(offsets); }

std::tm ServerCalendar::Date(std::int64_t unixTime) {
  const ServerZone& zone = ServerZone::Ins();
  if (zone.offsets.empty()) return GameUtil::GetTime(unixTime);
  const std::time_t there = unixTime + zone.At(unixTime);
  std::tm date{};
  gmtime_r(&there, &date);
  return date;
}

std::tm ServerCalendar::Now() { return Date(ServerNow()); }

std::int64_t ServerCalendar::Time(std::tm date) {
  const ServerZone& zone = ServerZone::Ins();
  if (zone.offsets.empty()) return GameUtil::ConvertDateTimeInt(date);
  return Clock::TimeOf(date, [&zone](std::int64_t time) { return zone.At(time); });
}

// Counts calendar days, not spans of 86400 seconds, so the hour stays right when the offset
// changes in between. The result may lie before `after`.
std::int64_t ServerCalendar::Hour(int days, int hour, std::int64_t after) {
  std::tm date = Date(after);
  date.tm_mday += days;
  date.tm_hour = hour;
  date.tm_min = date.tm_sec = 0;
  return Time(date);
}
std::int64_t ServerCalendar::Hour(int days, int hour) { return Hour(days, hour, ServerNow()); }

int ServerCalendar::Today() {
  const std::tm day = Now();
  return (day.tm_year + 1900) * 10000 + (day.tm_mon + 1) * 100 + day.tm_mday;
}

bool ServerCalendar::IsPlayers() {
  // The day is compared too, since clocks a full day apart show the same hour.
  const std::tm here = GameUtil::GetTime(ServerNow()), there = Now();
  return here.tm_mday == there.tm_mday && here.tm_hour == there.tm_hour && here.tm_min == there.tm_min;
}
