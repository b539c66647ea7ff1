#pragma once

#include "engine/math/types.h"

class VehicleBase;

// How high a helicopter flies over a place: its own height over the ground, and more where cover would touch it. The
// battle computes with it: all clients get the same.
float FlightHeight(const VehicleBase& helicopter, engine::Vec3 place);
