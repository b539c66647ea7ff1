#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

// The ranks of the vehicle's four parts. Before research they are as from the factory.
void PartFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  for (PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>())
    for (const VehicleBasePart& own : vehicle.BasePartList)
      if (own.ProtoBasePart && std::uint32_t(own.ProtoBasePart->id) == part.PartStdID &&
          (vehicle.IsOwn() || own.CurPartRank > 0))
        part.Rank = std::uint32_t(std::max(own.CurPartRank, 1));
}
