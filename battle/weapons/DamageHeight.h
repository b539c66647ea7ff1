#pragma once

#include "engine/math/types.h"

// An explosion hurts a vehicle at another place only if they are at a similar height, and there is no bridge in
// between.
bool BridgeBetween(engine::Vec3 HitPos, engine::Vec3 TargetPos);
bool IsInDamageHeight(engine::Vec3 HitPos, engine::Vec3 TargetPos, float height);  // the largest difference in metres
