/*
 * Keeps the strategy skills and points of each page and tells whether the chosen page has a skill
 * to learn. A record is identified by skill and page together, so one skill can have different
 * levels on different pages. The tree's rules read these levels through the function that LevelsOn
 * returns.
 */
#include "state/crew/commanders/StrategyDatas.h"

#include "rules/crew/StrategyTree.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"

#include <algorithm>

int StrategyDatas::GetSkillLevel(std::int64_t science, int page) const {
  // Records use the ID of the StdCommanderSkill row, not the science id, hence the lookup. No row
  // or no record gives -1, which differs from a recorded level 0.
  const StdCommanderSkill* row = StrategyTree::RowOf(science);
  for (const Learned& one : mSkillDatas)
    if (row && std::int64_t(one.id) == row->ID && int(one.page_idx) == page) return int(one.level);
  return -1;
}

LevelOf StrategyDatas::LevelsOn(int page) const {
  // The tree sees a skill as learned or not: level 3 becomes 1, while 0 and -1 stay.
  return [page](const StdScience& skill) { return std::min(Ins().GetSkillLevel(skill.id, page), 1); };
}

int StrategyDatas::GetSkillPointByPageindex(int page) const {
  const auto found = mDicSkillPoint.find(page);
  return found == mDicSkillPoint.end() ? 0 : found->second;
}

std::vector<StrategyDatas::Learned> StrategyDatas::SkillsOn(int page) const {
  std::vector<Learned> skills;
  std::ranges::copy_if(mSkillDatas, std::back_inserter(skills),
                       [page](const Learned& one) { return int(one.page_idx) == page && one.level; });
  return skills;
}

bool StrategyDatas::IsHaveUnlockSkillInPage() const { return !SkillsOn(CurSelectStrategyPage_Index).empty(); }

bool StrategyDatas::CanLearn() const {
  const auto tiers = StrategyTree::Tiers();
  const LevelOf levels = LevelsOn(CurSelectStrategyPage_Index);
  const auto states = StatesOf(tiers, levels);
  const int points = GetSkillPointByPageindex(CurSelectStrategyPage_Index);
  for (std::size_t i = 0; i < tiers.size(); ++i)
    for (const StdScience* skill : tiers[i].skills)
      if (states[i].open && states[i].points < tiers[i].cap && levels(*skill) < 1 &&
          StrategyTree::PointsFor(*skill, tiers[i], levels) <= points)
        return true;
  return false;
}

void StrategyDatas::BeginLogin() {
  // Take merges into these lists, so entries from an earlier login would otherwise remain.
  mSkillDatas.clear();
  mDicSkillPoint.clear();
}

void StrategyDatas::Take(const PROTO_COMMANDER::TSM_COMMANDER_SCIENCE_LIST& all) {
  for (const Learned& one : all.unlock_list) AddSkillData(one);
  for (const auto& point : all.point_list) AddSkillPoint(point);
  UnlockStrategyPage_Index = int(all.max_page);
  CurSelectStrategyPage_Index = int(all.chosen_page);
}

void StrategyDatas::AddSkillData(const Learned& one) {
  const auto known = std::ranges::find_if(
      mSkillDatas, [&one](const Learned& other) { return other.id == one.id && other.page_idx == one.page_idx; });
  if (known == mSkillDatas.end())
    mSkillDatas.push_back(one);
  else
    *known = one;
}

void StrategyDatas::ResetSkills(int page) {
  // Removes the page's skills but leaves its points as they are.
  std::erase_if(mSkillDatas, [page](const Learned& one) { return int(one.page_idx) == page; });
}
