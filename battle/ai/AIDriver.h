#pragma once

#include "engine/math/types.h"

class VehicleBase;

// Steers the vehicles that the game drives on this client: round obstacles, with the orders that a player gives, so
// that the other clients need not know who drives.
namespace AIDriver {

VehicleBase* DrivenVehicle(int id);  // null for one that isn't driven here

void DriveTo(VehicleBase& vehicle, engine::Vec3 goal);
void Stop(VehicleBase& vehicle);
bool IsDriving(const VehicleBase& vehicle);  // on its way; false when it has arrived, or gets no further

}  // namespace AIDriver
