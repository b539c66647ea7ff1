#pragma once

#include "engine/math/types.h"

// The target of one shot: a random point, evenly distributed, in the circle around `at` across the line of fire.
engine::Vec3 Scatter(engine::Vec3 from, engine::Vec3 at, float radius);
