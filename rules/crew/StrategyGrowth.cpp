#include "protocol/PROTO_COMMANDER.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_commander.h"
#include "tables/store.h"

// What the commanders have agreed on works for whatever is driven.
void StrategyGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_COMMANDER::TCommanderScience& learned : setup.All<PROTO_COMMANDER::TCommanderScience>())
    if (const auto* row = GetMetaData<StdCommanderSkill>(learned.id); row && learned.level)
      shares.Grant(std::uint32_t(row->Skill), learned.level);
}
