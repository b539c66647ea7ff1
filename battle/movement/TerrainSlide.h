#pragma once

#include "engine/math/types.h"

#include <optional>

class FrameLogicOwner;

// A vehicle on a slope that is too steep slides down, in the direction in which its roof leans.

engine::Vec3 GetCurBodyNormal(FrameLogicOwner& owner);  // the up direction of its hull
bool IsNeedPhysicsSlerp(FrameLogicOwner& owner);        // it is tilted too far
// Adds the slide to a movement planned for this many ms.
void CalcPhysicsSlerp(int deltaTime, FrameLogicOwner& owner, engine::Vec3 point, engine::Vec3 normal,
                      engine::Vec3& way);

// The height of the ground under a point, with bridges and ramps.
std::optional<float> GroundUnder(engine::Vec3 point, float above = 0);
