#pragma once

#include "rules/growth/VehicleSetup.h"

class AVehicle;

// The vehicle that results from the conversion: at its highest rank, with the same crew and equipment, and the
// levels of the abilities that both have.
VehicleSetup RemouldedSetup(const AVehicle& vehicle, const AVehicle& becomes);
