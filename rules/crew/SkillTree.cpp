/*
 * Builds the skill trees of vehicle types from the tables and works out which tiers are open.
 * ScienceTiers makes the tiers in order, and StatesOf walks them in that order with the caller's
 * level function. Research is kept apart from the tiers and depends on the points in all of them.
 */
#include "rules/crew/SkillTree.h"

#include "tables/constants.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

int PointsOf(const SkillTier& tier, const LevelOf& levels) {
  int points = 0;
  // A skill that isn't learned is -1 and must not take points away: levels -1, 0 and 3 make 3.
  for (const StdScience* skill : tier.skills) points += std::max(levels(*skill), 0);
  return points;
}

int RaisedIn(const SkillTier& tier, const LevelOf& levels) {
  return int(std::ranges::count_if(tier.skills, [&](const StdScience* skill) { return levels(*skill) > 0; }));
}

std::vector<TierState> StatesOf(std::span<const SkillTier> tiers, const LevelOf& levels) {
  std::vector<TierState> states;
  // The first tier has nothing above it, so it is open only if its `opensAt` is 0 or less.
  int above = 0;
  for (const SkillTier& tier : tiers) {
    const int points = PointsOf(tier, levels);
    states.push_back(
        {.points = points, .above = above, .raised = RaisedIn(tier, levels), .open = above >= tier.opensAt});
    // Only the tier directly above counts, not the sum. With 4 points in one tier, a next one with
    // `opensAt` 5 stays closed, whatever the tiers before had.
    above = points;
  }
  return states;
}

std::vector<SkillTier> ScienceTiers(int vehicleType) {
  std::vector<SkillTier> tiers;
  for (const StdRowUnlock& row : GetMetaDataMap<StdRowUnlock>())
    if (row.apply_warshiptype == vehicleType)
      tiers.push_back({.number = int(row.row_number),
                       .item = std::uint32_t(row.item_id),
                       .opensAt = int(row.unlock_point_count),
                       .cap = int(row.max_point_count),
                       .cheap = int(row.max_point_count),
                       .most = int(row.limit_skill_count)});
  // StatesOf relies on this order.
  std::ranges::sort(tiers, {}, &SkillTier::number);
  for (const StdScience& row : GetMetaDataMap<StdScience>()) {
    if (row.apply_warshiptype != vehicleType || row.skill_tier == 0) continue;
    const auto tier = std::ranges::find(tiers, row.skill_tier, &SkillTier::number);
    // Skills of a tier without a row in StdRowUnlock are left out.
    if (tier != tiers.end()) tier->skills.push_back(&row);
  }
  std::erase_if(tiers, [](const SkillTier& tier) { return tier.skills.empty(); });  // 0: that of the research
  for (SkillTier& tier : tiers) std::ranges::stable_sort(tier.skills, {}, &StdScience::skill_line);
  return tiers;
}

std::vector<const StdScience*> ResearchOf(int vehicleType) {
  std::vector<const StdScience*> all;
  // Type 0 has no research, even if rows carry that type.
  if (vehicleType == 0) return all;
  for (const StdScience& row : GetMetaDataMap<StdScience>())
    if (row.apply_warshiptype == vehicleType && row.skill_tier == 0) all.push_back(&row);
  std::ranges::stable_sort(all, {}, &StdScience::skill_line);
  return all;
}

bool IsResearchOpen(int vehicleType, const LevelOf& levelsOfAllPages) {
  // The points are compared with `cap`, not with `opensAt`.
  return std::ranges::all_of(ScienceTiers(vehicleType),
                             [&](const SkillTier& tier) { return PointsOf(tier, levelsOfAllPages) >= tier.cap; });
}

// At least 1, so that it can serve as a divisor.
std::int64_t ResearchLevelExp() { return std::max(Constant(OtherRow::ResearchLevelExp, 100), 1); }
