#pragma once

#include "tables/enums.h"

#include <cstdint>

// At its top rank a vehicle may become another one (StdVehicleSkill::LifteVehicleSkill): it is rebuilt or converted, as
// the row of the new vehicle says. Each is unlocked by a military rank.
enum class Remoulding { None, Rebuilt, Converted };
Remoulding RemouldingOf(std::int64_t vehicle);
FunctionType FunctionOf(Remoulding remoulding);
