#pragma once

#include "engine/math/types.h"

// The way of a shell that is lobbed: a curve from the muzzle to its target that begins as the gun points. `t`: share of
// the way, 0 to 1.
engine::Vec3 GetBezierPosition(engine::Vec3 FirePos, engine::Vec3 TargetPos, engine::Vec3 FireYawDirection, float t);
