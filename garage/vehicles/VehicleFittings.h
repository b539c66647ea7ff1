#pragma once

#include "rules/growth/VehicleSetup.h"

#include <span>

class AVehicle;

// What a feature's store knows of a vehicle or of its driver: a file …Fitting.cpp with one function of its name puts
// the same records into its set-up as the server's Lobby::Fits. It may be a vehicle that the player doesn't own yet.
using VehicleFitting = void(const AVehicle& vehicle, VehicleSetup& setup);
std::span<VehicleFitting* const> AllFittings();  // gathered by the build
