#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>

namespace localserver {

constexpr const char* kLastVehicle = "career.vehicle";  // a player's tally: with which one they last fought

// The number of the last picture that a player has hung up on the club's page; 0: there is none.
std::int64_t NewestPicture(const Lobby& lobby);

}  // namespace localserver
