#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Where a vehicle that dies now comes to rest: it slides on until the ground or something in its way stops it, and
// falls if it is in the air. Ask before its speed is taken from it.
engine::Vec3 WreckRest(VehicleBase& vehicle);
float WreckFallSpeed();  // metres a second

// The picture slides there at once. The client that computes the vehicle tells all where the wreck is, so that
// everybody drives into it at the same place.
void ComeToRest(VehicleBase& wreck, engine::Vec3 rest);
