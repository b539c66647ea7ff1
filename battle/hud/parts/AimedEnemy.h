#pragma once

#include "base/Tracked.h"

class VehicleBase;

// The enemy about whom the player learns more than about others: who is under the crosshair of the vehicle that they
// drive or watch.
Ref<VehicleBase> AimedEnemy();
