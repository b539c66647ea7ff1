#pragma once

#include "localserver/garage/Garage.h"
#include "rules/garage/VehicleStudy.h"
#include "rules/lobby/Errors.h"

#include <cstdint>

namespace localserver {

// Refuses vehicles that the player doesn't own, and those that can't be studied.
inline void NeedStudied(const Player& player, std::uint32_t vehicle) {
  if (!Garage::Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  if (VehicleStudy::NodesOf(vehicle).empty()) throw Refused(eRoom_NotForSale);
}

}  // namespace localserver
