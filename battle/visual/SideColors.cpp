#include "battle/visual/SideColors.h"

#include "battle/vehicle/VehicleBase.h"

// Racers don't fight each other in the first place.
engine::Color SideColorOf(const VehicleBase& vehicle) {
  return vehicle.RacingVehicle || vehicle.IsTeam() ? kFriendColor : kEnemyColor;
}
