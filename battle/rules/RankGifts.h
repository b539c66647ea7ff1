#pragma once

#include "tables/enums.h"
#include "tables/rows_vehicle.h"

// Whether a new military rank brings the vehicle itself. So players come by their first two; later ranks open the research.
inline bool ComesWithRank(const StdVehicle& vehicle) {
  constexpr int kLastGift = 2;  // a rank
  return vehicle.have_type == int(VehicleRDType::Rank_Vehicle) && vehicle.unlock_level <= kLastGift;
}
