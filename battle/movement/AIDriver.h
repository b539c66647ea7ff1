#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Steers computer-controlled vehicles on this client: around obstacles, with the same orders that a player gives, so
// that the other clients see no difference.
namespace AIDriver {

VehicleBase* DrivenVehicle(int id);  // null if this client doesn't drive it

void DriveTo(VehicleBase& vehicle, engine::Vec3 goal);
void Stop(VehicleBase& vehicle);
bool IsDriving(const VehicleBase& vehicle);  // false once it has arrived or is stuck

}  // namespace AIDriver
