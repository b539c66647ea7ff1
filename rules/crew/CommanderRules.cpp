/*
 * Reads a commander's skills, experience, promotion chances and strategy points from the tables.
 * Levels and ranks are looked up by keys built from the commander's row, and the curve from
 * ExpAfter feeds both learning functions. For a promotion, NextRank supplies the step from which
 * medals, boosts and chances are then calculated.
 */
#include "rules/crew/CommanderRules.h"

#include "tables/ids.h"
#include "tables/rows_commander.h"
#include "tables/store.h"

#include <algorithm>
#include <string>

namespace CommanderRules {

std::vector<UnlockSkillstruct> SkillsOf(const StdCommander& commander) {
  constexpr int kPassives = 9;
  std::vector<UnlockSkillstruct> skills;
  // A skill id of 0 is an empty column and is dropped, so positions in the result do not match
  // column numbers.
  const auto add = [&skills](int skill, int rank) {
    if (skill) skills.push_back({std::uint32_t(skill), rank});
  };
  add(commander.commander_activeskillid1, commander.commander_activeskillid1_unlock);
  for (int i = 1; i <= kPassives; ++i) {
    const std::string column = "commander_passiveskillid" + std::to_string(i);
    add(commander.GetIntProperty(column), commander.GetIntProperty(column + "_unlock"));
  }
  add(commander.commander_rank_activeskillid2, commander.commander_rank_activeskillid2_unlock);
  return skills;
}

std::uint32_t AbilityOf(const StdCommander& commander, int rank) {
  // Needs both the highest rank and a final ability in the table; otherwise the first one stays.
  const bool final = commander.commander_rank_activeskillid2 && rank >= commander.max_stage;
  return std::uint32_t(final ? commander.commander_rank_activeskillid2 : commander.commander_activeskillid1);
}

std::int64_t ExpAfter(const StdCommander& commander, int level) {
  const auto* row = GetMetaData<StdCommanderLevelUp>(CommanderLevelKey(commander.levelup_expend_logic_id, level));
  // Also 0 when the table has no row for this level.
  return row && level < commander.max_level ? std::max(0, int(row->LevelUp_Exp)) : 0;
}

std::int64_t ExpToHighest(const StdCommander& commander, const Learning& now) {
  return ::ExpToHighest(now, [&commander](int level) { return ExpAfter(commander, level); });
}

Learning Learned(const StdCommander& commander, const Learning& now, std::int64_t exp) {
  return ::Learned(now, exp, [&commander](int level) { return ExpAfter(commander, level); });
}

const StdCommanderUpgrade* NextRank(const StdCommander& commander, int rank) {
  if (rank >= commander.max_stage) return nullptr;
  return GetMetaData<StdCommanderUpgrade>(CommanderUpgradeKey(commander.rankup_expend_logic_id, rank));
}

ItemCount MedalsFor(const StdCommanderUpgrade& step, int boosts) {
  return {step.Upgrade_itemid, step.Upgrade_count + std::int64_t{boosts} * step.Upgrade_successitem};
}

int BoostsFor(const StdCommanderUpgrade& step, std::int64_t medals) {
  // The reverse of MedalsFor: with a base of 10 and 5 a boost, 22 medals pay for 2 boosts. Fewer
  // than 10 also give 0, so 0 does not show that the base is covered.
  if (step.Upgrade_successitem <= 0) return 0;
  return int(std::clamp<std::int64_t>((medals - step.Upgrade_count) / step.Upgrade_successitem, 0,
                                      std::max(0, int(step.Upgradeid_upmax))));
}

int ChanceOf(const StdCommanderUpgrade& step, int boosts) {
  return std::clamp(int(step.Upgradeid_success2 + boosts * step.Upgrade_successup), 0, kCertain);
}

int ChanceByFailures(const StdCommanderUpgrade& step, std::uint32_t failed) {
  // Failures beyond the table's count add nothing: with 5 counted at 20000 each, 7 failures still
  // give 100000.
  return int(std::min<std::int64_t>(failed, step.Upgrade_successmakeupcount) * step.Upgrade_successmakeup);
}

int ChanceOf(const StdCommanderUpgrade& step, int boosts, std::uint32_t failed) {
  // Capped again, since the sum can pass the limit: 950000 and 100000 make 1000000.
  return std::min(kCertain, ChanceOf(step, boosts) + ChanceByFailures(step, failed));
}

std::int64_t StrategyPoints(const StdCommander& commander, int level, int rank) {
  std::int64_t points = 0;
  // Points add up over all steps so far, levels from 1 and ranks from 0: level 3 and rank 1 sum
  // levels 1 to 3 and ranks 0 and 1. Missing rows add nothing.
  for (int i = 1; i <= std::min<std::int64_t>(level, commander.max_level); ++i)
    if (const auto* row = GetMetaData<StdCommanderLvstrategy>(CommanderStrategyKey(commander.commanderid, i)))
      points += row->strategy;
  for (int i = 0; i <= std::min<std::int64_t>(rank, commander.max_stage); ++i)
    if (const auto* row = GetMetaData<StdCommanderPromotestrategy>(CommanderStrategyKey(commander.commanderid, i)))
      points += row->strategy;
  return points;
}

}  // namespace CommanderRules
