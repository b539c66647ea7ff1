#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

// Adds the attributes of the vehicle by its rank, and those of its four parts.
void VehicleGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  if (!vehicle) return;
  shares.OwnRow(VehicleProps(*vehicle, setup.rank), vehicle->fight_convert_id);
  // Ranks don't change all properties, and towers and trucks have no ranks.
  const auto fallback = [&shares](std::uint32_t id, std::int32_t value) {
    if (!shares.Owns(id)) shares.Own(id, value);
  };
  fallback(VehicleProp::HitPoints, std::int32_t(vehicle->max_hp));
  fallback(VehicleProp::TurretSpeed, std::int32_t(vehicle->fire_rotate_speed * 1000));
  fallback(VehicleProp::SidewaysSpeed, std::int32_t(vehicle->shift_speed * 1000));  // only helicopters have one
  fallback(VehicleProp::Mass, std::int32_t(vehicle->max_hp / 225));  // without a mass, vehicles can't push each other
  std::vector<std::uint32_t> given;  // if several parts have a property, only the first of them counts
  for (const PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>())
    if (const auto* row = GetMetaData<StdFightparts>(part.PartStdID))
      for (const FightShare& one : ExactRow(PartProps(*row, int(part.Rank)), row->std_fight_convert_id)) {
        if (std::ranges::count(given, one.id)) continue;
        given.push_back(one.id);
        shares.Own(one.id, one.value);
      }
}
