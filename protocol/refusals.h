#pragma once

#include <cstdint>

namespace proto {

struct Command;

// The message with which a server refuses the requests of an area (a command type): the first field of its record is
// the number of the reason. Areas without one of their own use the lobby's.
const Command& RefusalOf(std::uint32_t area);

}  // namespace proto
