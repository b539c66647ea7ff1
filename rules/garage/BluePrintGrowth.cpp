/*
 * Keeps the blueprints and class skills whose vehicle type is that of the setup's vehicle; without
 * a row for the vehicle none count. Blueprints improve the shares through their science row, while
 * class skills are granted by id.
 */
#include "rules/garage/BluePrints.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

// Adds the blueprints for this kind of vehicle, and their skill. They count as the vehicle's own attributes.
void BluePrintGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  for (const BluePrints::Print& one : setup.All<BluePrints::Print>()) {
    const auto* print = GetMetaData<StdBluePrint>(one.stdID);
    const auto* skill = print && vehicle && print->VehicleType == vehicle->type
                            ? GetMetaData<StdScience>(print->StdScienceid)
                            : nullptr;
    // The level is capped by the science row: 12 counts as 10 if that is the highest.
    if (skill)
      ImproveBySkill(shares, PropertySource::S_Vehicle, *skill,
                     std::min(int(one.level), BluePrints::BluePrintMaxLevel(*print)));
  }
  // These are granted with their level as it is, and level 0 grants nothing.
  for (const BluePrints::ClassSkill& one : setup.All<BluePrints::ClassSkill>())
    if (const auto* row = GetMetaData<StdBluePrintSkill>(one.stdID);
        row && vehicle && row->VehicleType == vehicle->type && one.skillLevel)
      shares.Grant(one.skillID, one.skillLevel);
}
