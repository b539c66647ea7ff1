#pragma once

#include "rules/growth/VehicleSetup.h"

#include <span>

class AVehicle;

// Adds a feature's records of a vehicle or its driver to the vehicle's set-up, as the server's Lobby::AddFitting does:
// a file …Fitting.cpp with one function of its name. The player may not own the vehicle yet.
using VehicleFitting = void(const AVehicle& vehicle, VehicleSetup& setup);
std::span<VehicleFitting* const> AllFittings();  // gathered by the build
