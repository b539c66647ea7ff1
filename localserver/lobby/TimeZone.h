#pragma once

#include "protocol/PROTO_ROOM_MAIN.h"

#include <vector>

namespace localserver {

// The time zone of this machine, with its changes in the ten years before and after now.
std::vector<PROTO_ROOM_MAIN::TUtcOffset> TimeZone();

}  // namespace localserver
