#pragma once

#include "tables/rows_vehicle.h"

#include <cstddef>
#include <cstdint>

// The factor with which a vehicle converts a property. propList contains pairs of property and factor, of which the
// first with the property's id counts.
inline float PropertyFactor(std::int32_t property, const StdFightConvert& convert) {
  for (std::size_t i = 0; i + 1 < convert.propList.size(); i += 2)
    if (std::int32_t(convert.propList[i]) == property) return convert.propList[i + 1];
  return 0;
}
