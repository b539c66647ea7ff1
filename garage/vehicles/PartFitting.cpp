#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"
#include "tables/rows_vehicle.h"

// The ranks to which he has raised its four parts.
void PartFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  auto& parts = setup.All<PROTO_VEHICLE::stBasePart>();
  parts.clear();
  for (const VehicleBasePart& part : vehicle.BasePartList)
    if (part.ProtoBasePart && part.CurPartRank > 0)
      parts.push_back({.PartStdID = std::uint32_t(part.ProtoBasePart->id), .Rank = std::uint32_t(part.CurPartRank)});
}
