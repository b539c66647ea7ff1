#pragma once

#include "protocol/PROTO_TITLE.h"

struct StdTitle;
class VehicleBase;

// What the driver of a vehicle wears, as others see it; null: nothing of that kind.
const StdTitle* ArenaTitleOf(const VehicleBase& vehicle, PROTO_TITLE::ETitleType kind);
