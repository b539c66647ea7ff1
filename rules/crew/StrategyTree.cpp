#include "rules/crew/StrategyTree.h"

#include "tables/constants.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <string>

std::vector<SkillTier> StrategyTree::Tiers() {
  std::vector<SkillTier> tiers;
  for (const StdCommanderSkillTree& row : GetMetaDataMap<StdCommanderSkillTree>())
    tiers.push_back({.number = int(row.ID),
                     .opensAt = int(row.unlock_point_count),
                     .cap = int(row.Max_Skill_count),
                     .cheap = int(row.max_point_count)});
  std::ranges::sort(tiers, {}, &SkillTier::number);
  std::vector<const StdCommanderSkill*> all;
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>()) all.push_back(&row);
  std::ranges::stable_sort(all, {}, [](const StdCommanderSkill* row) { return row->row_number; });
  for (const StdCommanderSkill* row : all) {
    const auto tier = std::ranges::find(tiers, int(row->skill_tier), &SkillTier::number);
    const auto* skill = GetMetaData<StdScience>(row->Skill);
    if (skill && tier != tiers.end()) tier->skills.push_back(skill);
  }
  return tiers;
}

const StdCommanderSkill* StrategyTree::RowOf(std::int64_t science) {
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>())
    if (row.Skill == science) return &row;
  return nullptr;
}

int StrategyTree::PointsFor(const StdScience& skill, const SkillTier& tier, const LevelOf& levels) {
  constexpr int kDearer = 8;  // columns
  const StdCommanderSkill* row = RowOf(skill.id);
  if (!row) return 0;
  const int beyond = RaisedIn(tier, levels) - tier.cheap + 1;
  const int dearer =
      beyond > 0 ? row->GetIntProperty("Additionalratio" + std::to_string(std::min(beyond, kDearer))) : 0;
  return dearer > 0 ? dearer : int(row->strategy);
}

StrategyTree::Terms StrategyTree::PageTerms() {
  return {.pages = std::max(1, Constant(OtherRow::StrategyPages)),
          .reset = Constant(OtherRow::StrategyResetPrice),
          .page = Constant(OtherRow::StrategyPagePrice)};
}
