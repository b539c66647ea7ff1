/*
 * Grants each learned strategy as the skill its table row names, at the learned level; unknown
 * rows and level 0 are passed over, and the vehicle isn't asked.
 */
#include "protocol/PROTO_COMMANDER.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/rows_commander.h"
#include "tables/store.h"

// Adds the commanders' strategies, which work in every vehicle.
void StrategyGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const PROTO_COMMANDER::TCommanderScience& learned : setup.All<PROTO_COMMANDER::TCommanderScience>())
    if (const auto* row = GetMetaData<StdCommanderSkill>(learned.id); row && learned.level)
      shares.Grant(std::uint32_t(row->Skill), learned.level);
}
