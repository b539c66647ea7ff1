#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>

namespace localserver {

constexpr const char* kLastVehicle = "career.vehicle";  // a player's tally: StdVehicle of their last battle

// The number of the latest picture that a player has published on the club's page; 0: none.
std::int64_t NewestPicture(const Lobby& lobby);

}  // namespace localserver
