#pragma once

#include <cstdint>

namespace proto {

struct Command;

// With what a server refuses the requests of an area (a command type): a record whose first field is the number of the
// reason. For the few areas that have none the lobby's own one.
const Command& RefusalOf(std::uint32_t area);

}  // namespace proto
