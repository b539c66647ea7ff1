#include "protocol/PROTO_ARMY_FRAME.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_science.h"
#include "tables/store.h"

// Adds the skills of the driver's guild. They count as the vehicle's own attributes.
void GuildGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_ARMY_FRAME::TArmySkill& skill : setup.All<PROTO_ARMY_FRAME::TArmySkill>())
    if (const auto* row = GetMetaData<StdScience>(skill.stdID))
      ImproveBySkill(shares, PropertySource::S_Vehicle, *row, int(skill.level));
}
