/*
 * Goes through the player's commanders and, for skills that their rank has unlocked, either
 * improves the shares directly or grants the skill at the commander's level.
 */
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/CommanderRules.h"
#include "rules/growth/Improvements.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"

// Adds the skills of the chief commander and of the second one, and the chief's ability.
void CommanderGrowth(const VehicleSetup& setup, FightShares& shares) {
  using enum ScienceValues::SkillType;
  for (const PROTO_COMMANDER::TCommander& commander : setup.All<PROTO_COMMANDER::TCommander>()) {
    const auto* row = GetMetaData<StdCommander>(commander.stdID);
    if (!row) continue;
    const int rank = int(commander.rank), level = int(commander.level);
    for (const auto& [id, from] : CommanderRules::SkillsOf(*row)) {
      const auto* skill = GetMetaData<StdScience>(id);
      // Initiative skills are left out here; the chief's ability is granted separately below, so a
      // second commander brings none.
      if (!skill || rank < from || skill->skill_type == int(Initiative)) continue;
      if (skill->skill_type == int(PassiveProperty))
        ImproveBySkill(shares, PropertySource::S_Commander, *skill, level);
      else
        shares.Grant(id, std::uint32_t(level));
    }
    // AbilityOf chooses by rank between the first ability and the final one.
    if (commander.status == CommanderRules::kChief)
      shares.Grant(CommanderRules::AbilityOf(*row, rank), commander.level);
  }
}
