#pragma once

#include <cstdint>
#include <ctime>
#include <vector>

namespace PROTO_ROOM_MAIN {
struct TUtcOffset;
}

// The calendar of the server, which may be in another time zone than the player. Its midnight begins the days, weeks
// and months by which rewards and tasks start again, and the hours and weekdays that it sends are its own:
//
//   ServerCalendar::Now().tm_wday                        // the weekday that counts
//   GameUtil::HourText(ServerCalendar::Hour(0, 17))      // today's 17:00 of the server, as the player's clock shows it
//
// Until a server has sent its time zone, it is taken for the player's.
namespace ServerCalendar {

void SetZone(std::vector<PROTO_ROOM_MAIN::TUtcOffset> offsets);

std::tm Date(std::int64_t unixTime);
std::tm Now();
std::int64_t Time(std::tm date);  // the reverse; fields may be outside of their range, such as the 32nd

std::int64_t Hour(int days, int hour, std::int64_t after);  // Unix time of that hour, so many days after a moment's day
std::int64_t Hour(int days, int hour);                      // after today
int Today();                                                // 20260201
bool IsPlayers();                                           // now, clocks show the same there and here

}  // namespace ServerCalendar
