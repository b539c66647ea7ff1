#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Fells the trees around an explosion.
void FellTrees(VehicleBase& shooter, engine::Vec3 at, float radius);
