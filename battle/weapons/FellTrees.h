#pragma once

#include "engine/math/types.h"

class VehicleBase;

// What bursts there throws down the trees around it.
void FellTrees(VehicleBase& shooter, engine::Vec3 at, float radius);
