#pragma once

#include "rules/growth/VehicleSetup.h"

class AVehicle;

// What the player gets when this vehicle becomes the other one: at its highest rank, with the same crew and equipment.
VehicleSetup RemouldedSetup(const AVehicle& vehicle, const AVehicle& becomes);
