#pragma once

#include "engine/math/types.h"

// The curve of an artillery shell from the muzzle to its target. It begins in the gun's direction. `t`: share of the
// way, 0 to 1.
engine::Vec3 GetBezierPosition(engine::Vec3 FirePos, engine::Vec3 TargetPos, engine::Vec3 FireYawDirection, float t);
