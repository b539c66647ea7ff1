#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

// The ranks to which he has raised its four parts.
void PartFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  for (PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>())
    for (const VehicleBasePart& own : vehicle.BasePartList)
      if (own.ProtoBasePart && std::uint32_t(own.ProtoBasePart->id) == part.PartStdID)
        part.Rank = std::uint32_t(std::max(own.CurPartRank, 1));
}
