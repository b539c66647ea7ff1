#pragma once

struct StdVehicle;

// Opens the factory that builds this vehicle, or tells the player which rank unlocks it.
void OpenFactoryOf(const StdVehicle& vehicle);
