#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"
#include "protocol/PROTO_PAINTING.h"

// The paints and decals that are applied to the vehicle.
void PaintFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  setup.All<PROTO_PAINTING::TUsingPaintingInfo>().push_back(
      {.vehicle_id = setup.vehicle, .painting_id = vehicle.PaintIds});
}
