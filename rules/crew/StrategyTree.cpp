/*
 * Builds the strategy tree in the shape that SkillTree.h works with, and prices its skills. Tiers
 * groups the commander rows and swaps them for their StdScience rows; RowOf finds the way back,
 * which PointsFor needs for the price.
 */
#include "rules/crew/StrategyTree.h"

#include "tables/constants.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <string>

std::vector<SkillTier> StrategyTree::Tiers() {
  std::map<int, std::vector<const StdCommanderSkill*>> rows;  // by tier
  // Rows whose skill has no StdScience row are dropped, as the tree holds only those.
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>())
    if (GetMetaData<StdScience>(row.Skill)) rows[row.skill_tier].push_back(&row);
  std::vector<SkillTier> tiers;
  for (int place = 1; auto& [number, skills] : rows) {
    // Terms go by place, not by tier number: tiers 2 and 5 would use rows 1 and 2. The place
    // advances before a tier can be skipped, so later ones keep their terms.
    const auto* terms = GetMetaData<StdCommanderSkillTree>(place);
    const bool first = place++ == 1;
    if (!terms && !first) continue;  // it never opens; the first one always does
    const int all = int(skills.size());
    SkillTier& tier = tiers.emplace_back(SkillTier{.number = number,
                                                   .opensAt = first ? 0 : int(terms->unlock_point_count),
                                                   .cap = first ? all : int(terms->Max_Skill_count),
                                                   .cheap = terms ? int(terms->max_point_count) : all});
    // Sorted while these are still commander rows, since `row_number` is read from them.
    std::ranges::stable_sort(skills, {}, [](const StdCommanderSkill* row) { return row->row_number; });
    for (const StdCommanderSkill* row : skills) tier.skills.push_back(GetMetaData<StdScience>(row->Skill));
  }
  return tiers;
}

const StdCommanderSkill* StrategyTree::RowOf(std::int64_t science) {
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>())
    if (row.Skill == science) return &row;
  return nullptr;
}

int StrategyTree::PointsFor(const StdScience& skill, const SkillTier& tier, const LevelOf& levels) {
  const StdCommanderSkill* row = RowOf(skill.id);
  if (!row) return 0;
  constexpr int kDearer = 8;  // columns: any further skill costs what the first ones do
  // Counts the next skill too. With `cheap` 3, the third skill gives 2 - 3 + 1 = 0 and costs
  // `strategy`; the fourth gives 1 and reads "Additionalratio1". From 9 on the price is `strategy`
  // again.
  const int beyond = RaisedIn(tier, levels) - tier.cheap + 1;
  return beyond < 1 || beyond > kDearer ? int(row->strategy)
                                        : row->GetIntProperty("Additionalratio" + std::to_string(beyond));
}

StrategyTree::Terms StrategyTree::PageTerms() {
  return {.pages = std::max(1, Constant(OtherRow::StrategyPages)),
          .reset = Constant(OtherRow::StrategyResetPrice),
          .page = Constant(OtherRow::StrategyPagePrice)};
}
