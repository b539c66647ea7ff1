#pragma once

#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>

// When a special mode is open, from the server's calendar. Times are the player's.
namespace OpeningTimes {

// The first opening after now, within eight days. Unix time.
std::optional<std::int64_t> Next(std::span<const PROTO_TEAM::TDayModel> week, std::uint32_t mode, std::int64_t now);

// The days on which it opens: "Monday, Friday", localised.
std::string Days(std::span<const PROTO_TEAM::TDayModel> week, std::uint32_t mode, std::int64_t now);
// Of the server's today: "10:00--12:00 open". Empty if it is open from midnight to midnight, or always.
std::string Hours(std::span<const PROTO_TEAM::TDayModel> week, const PROTO_TEAM::TDayModel& today);
// Whether its bonus hours run now.
bool IsHot(const PROTO_TEAM::TDayModel& today);

}  // namespace OpeningTimes
