#pragma once

#include "engine/math/types.h"

// What goes off at one place hurts a vehicle at another one only if they are about as high, and no bridge lies between.
bool BridgeBetween(engine::Vec3 HitPos, engine::Vec3 TargetPos);
bool IsInDamageHeight(engine::Vec3 HitPos, engine::Vec3 TargetPos, float height);  // metres that may lie between them
