/*
 * Turns each Complete entry of a VehicleSetup into fight shares, up to three property rows and
 * three skills for a set.
 */
#include "rules/garage/Collections.h"
#include "rules/growth/Improvements.h"
#include "tables/store.h"

// Adds the bonuses of the driver's complete collections. They count as the vehicle's own attributes.
void CollectionGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  for (const Collections::Complete& one : setup.All<Collections::Complete>()) {
    const auto* set = GetMetaData<StdCollection>(one.id);
    // A set whose row is missing, or whose sphere leaves this vehicle out, gives neither
    // properties nor skills.
    if (!set || !vehicle || !Collections::CountsFor(*set, *vehicle)) continue;
    // Each property row is paired with its own conversion row, so the two columns must keep the
    // same number.
    for (const auto& [props, convert] : {std::pair(set->fightpropid, set->fightconvertid),
                                         {set->fightpropid2, set->fightconvertid2},
                                         {set->fightpropid3, set->fightconvertid3}})
      ImproveByRow(shares, PropertySource::S_Vehicle, props, convert);
    for (const std::int32_t skill : {set->collection_skillid, set->collection_skillid2, set->collection_skillid3})
      shares.Grant(std::uint32_t(skill));
  }
}
