#pragma once

#include "engine/math/types.h"

#include <optional>

class FrameLogicOwner;

// A vehicle that hangs too steeply slides off, towards the side to which its top leans.

engine::Vec3 GetCurBodyNormal(FrameLogicOwner& owner);  // its top
bool IsNeedPhysicsSlerp(FrameLogicOwner& owner);        // it is tilted too far
// Adds the slide to a movement planned for this many ms.
void CalcPhysicsSlerp(int deltaTime, FrameLogicOwner& owner, engine::Vec3 point, engine::Vec3 normal,
                      engine::Vec3& way);

// The height of the ground under a point, with bridges and ramps.
std::optional<float> GroundUnder(engine::Vec3 point, float above = 0);
