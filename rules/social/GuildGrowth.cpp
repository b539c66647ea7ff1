#include "protocol/PROTO_ARMY_FRAME.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <cmath>

// Adds the skills of the driver's guild. They count as the vehicle's own attributes.
void GuildGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_ARMY_FRAME::TArmySkill& skill : setup.All<PROTO_ARMY_FRAME::TArmySkill>())
    if (const auto* row = GetMetaData<StdScience>(skill.stdID))
      Improve(shares, PropertySource::S_Vehicle, std::uint32_t(row->propid1),
              std::int32_t(std::lround(ScienceValues::GetPropertyValue(*row, int(skill.level)))));
}
