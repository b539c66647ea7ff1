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

std::string Days(std::span<const PROTO_TEAM::TDayModel> week, std::uint32_t mode);  // "Monday, Friday", localised
std::string Hours(const PROTO_TEAM::TDayModel& day);  // "10:00--12:00 open"; empty for a whole day

}  // namespace OpeningTimes
