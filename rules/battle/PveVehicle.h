#pragma once

#include <cstdint>

// What a vehicle is in a mission: TVehicleInfo::extendVehicleType.
enum class EPVEVehicleType : std::uint32_t { None, Tank, Helicopter, ArmoredCar, BeEscorts, Turret };
