#pragma once

#include "tables/constants.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <cstdint>

// How many battles with the peak event's vehicle players can have leased at a time.
inline std::int64_t MostLeased(std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  return row && row->limit_times > 0 ? row->limit_times : Constant(OtherRow::LeaseOrderLimit);
}
