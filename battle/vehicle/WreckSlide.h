#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Where a vehicle that is destroyed now will stop: it slides until the ground or an obstacle stops it, and falls if it
// is in the air. Call it before its speed is set to 0.
engine::Vec3 WreckRest(VehicleBase& vehicle);
float WreckFallSpeed();  // metres a second

// Slides the model there. The client that computes the vehicle sends the wreck's position to all, so that it is an
// obstacle at the same place on all clients.
void ComeToRest(VehicleBase& wreck, engine::Vec3 rest);
