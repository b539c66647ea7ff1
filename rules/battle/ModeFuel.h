#pragma once

#include <cstdint>

struct StdTeamMode;

// What battles cost in fuel.
namespace ModeFuel {

// Missions, melees and the endless mode begin only with it, and have a price for each difficulty. The others cost what
// their card says, and players without fuel fight there without rewards.
bool IsNeeded(const StdTeamMode& mode);
std::int64_t CostOf(const StdTeamMode& mode);

}  // namespace ModeFuel
