#pragma once

#include "base/Tracked.h"

class VehicleBase;

// The enemy about whom the player learns more than about others: who is under the crosshair of the vehicle that they
// drive or watch.
Ref<VehicleBase> AimedEnemy();

// Whether something stands between the gun and what the crosshair shows: 0 to 1. The camera looks over ridges and walls
// that stop a shell. Never for missiles and artillery, which don't fly straight.
float GunBlocked(VehicleBase& vehicle);
constexpr float kGunStopped = 0.5f;  // from here on, a shot won't arrive
