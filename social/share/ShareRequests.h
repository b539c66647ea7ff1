#pragma once

#include <cstdint>

namespace DepotStageEvent {

// Asks what the player has done with a vehicle, or with all of them (0). The answer opens the picture that shows it.
void SendToServerVehicleMoment(std::uint32_t stdVehicleid);

}  // namespace DepotStageEvent
