/*
 * Counts a team's vehicles by class and sets beside them the bounds from the StdTeamLimit row for
 * its mode and size. Without such a row `limited` stays false, and Met accepts any team.
 */
#include "rules/battle/ClassLimits.h"

#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

bool ClassLimits::Met() const { return !limited || std::ranges::all_of(classes, &Of::Met); }

ClassLimits ClassLimitsOf(std::int64_t teamMode, std::span<const std::uint32_t> vehicles) {
  ClassLimits limits;
  for (const std::uint32_t vehicle : vehicles) {
    // A vehicle without a row counts for no class, but still for the team size that selects the
    // limits below.
    const auto* row = GetMetaData<StdVehicle>(vehicle);
    const auto found =
        row ? std::ranges::find(limits.classes, EVehicleType(row->type), &ClassLimits::Of::type) : limits.classes.end();
    if (found != limits.classes.end()) ++found->count;
  }
  for (const StdTeamLimit& row : GetMetaDataMap<StdTeamLimit>()) {
    if (row.team_mode != teamMode || row.member_count != std::int64_t(vehicles.size())) continue;
    // Must keep the order of ClassLimits::classes, since one index goes through both.
    const std::int64_t bounds[][2] = {{row.min_razi, row.max_razi},
                                      {row.min_vavova, row.max_vavova},
                                      {row.min_copter, row.max_copter},
                                      {row.min_rocket, row.max_rocket}};
    limits.limited = row.vehicle_limit != 0;
    for (std::size_t i = 0; i < limits.classes.size(); ++i) {
      limits.classes[i].min = bounds[i][0];
      limits.classes[i].max = bounds[i][1];
    }
  }
  return limits;
}
