#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Steers computer-controlled vehicles on this client: around obstacles, with the same orders that a player gives, so
// that the other clients see no difference.
namespace AIDriver {

VehicleBase* DrivenVehicle(int id);  // null for one that isn't driven here

void DriveTo(VehicleBase& vehicle, engine::Vec3 goal);
void Stop(VehicleBase& vehicle);
bool IsDriving(const VehicleBase& vehicle);  // on its way; false when it has arrived, or gets no further

}  // namespace AIDriver
