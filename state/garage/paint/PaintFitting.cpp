#include "protocol/PROTO_PAINTING.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The paints and decals that are applied to the vehicle.
void PaintFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  setup.All<PROTO_PAINTING::TUsingPaintingInfo>().push_back(
      {.vehicle_id = setup.vehicle, .painting_id = vehicle.PaintIds});
}
