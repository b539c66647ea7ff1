#pragma once

#include "tables/rows_vehicle.h"

// How players come by a vehicle: StdVehicle::have_type.
enum class VehicleWay : std::int32_t {
  None = 0,  // only the computer drives it
  Researched = 2,
  ForGold = 3,
  Made = 4,    // promoted, or put together in the factory
  Recast = 5,  // of another one at its highest rank
  Lent = 6,    // for a while: it can't be upgraded or changed
};
inline VehicleWay WayOf(const StdVehicle& vehicle) { return VehicleWay(vehicle.have_type); }

// Whether a new military rank gives the vehicle itself. This is how players get their first two; later ranks unlock the
// research.
inline bool ComesWithRank(const StdVehicle& vehicle) {
  constexpr int kLastGift = 2;  // a rank
  return WayOf(vehicle) == VehicleWay::Researched && vehicle.unlock_level <= kLastGift;
}
