#pragma once

#include <cstdint>
#include <string>

namespace DepotStageEvent {

// Asks what the player has done with a vehicle, or with all of them (0). The answer opens the picture that shows it.
void SendToServerVehicleMoment(std::uint32_t stdVehicleid);
void SendToServerVehicleMomentReward();  // they have shown one to others

// Allows others to look at this vehicle: the chat line that announces it has a link there.
void SendToServerShareMyVehicle(std::uint32_t stdVehicleid);
// The answers open the garage with somebody else's vehicle: the one that they show, or the one in which they last
// fought.
void SendToServerViewShareVehicle(const std::string& uid, std::uint32_t stdVehicleid);
void SendToServerRankShareVehicle(const std::string& uid);

}  // namespace DepotStageEvent
