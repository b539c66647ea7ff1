#pragma once

#include "engine/math/types.h"

// Where one shot goes: somewhere in the circle around `at` that stands across the line of fire, evenly spread.
engine::Vec3 Scatter(engine::Vec3 from, engine::Vec3 at, float radius);
