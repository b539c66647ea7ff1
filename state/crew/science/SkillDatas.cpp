/*
 * Keeps skills by page and free points by page and tier, while research is kept by id and belongs
 * to a kind of vehicle. Take merges the server's messages into these maps, and the other methods
 * read them. The hints about possible upgrades combine them with the rules for trees, the page in
 * use, the player's vehicles and their items.
 */
#include "state/crew/science/SkillDatas.h"

#include "state/crew/science/SkillPageManager.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <array>

using namespace PROTO_SCIENCE;

// The checks across all kinds go through this list, so a kind that isn't in it is ignored there.
static constexpr std::array kKindsWithSkills{1, 2, 3, 8};

int SkillDatas::GetSkillLevel(std::int64_t skill, std::uint32_t page) const {
  const auto found = mSkillDatas.find({page, skill});
  return found == mSkillDatas.end() ? -1 : int(found->second.science_level);
}

LevelOf SkillDatas::LevelsOn(std::uint32_t page) const {
  // Looks the level up at each call, so a stored function also sees later changes.
  return [page](const StdScience& skill) { return Ins().GetSkillLevel(skill.id, page); };
}

int SkillDatas::GetSkillPointNum(int tier, std::uint32_t page) const {
  const auto found = mSkillPointData.find({page, tier});
  return found == mSkillPointData.end() ? 0 : found->second;
}

std::vector<TSCIENCE> SkillDatas::SkillsOn(std::uint32_t page) const {
  std::vector<TSCIENCE> skills;
  // Skills at level 0 are known but have no effect, so they are left out.
  for (const auto& [key, skill] : mSkillDatas)
    if (key.first == page && skill.science_level > 0) skills.push_back(skill);
  return skills;
}

const TRESEARCH* SkillDatas::GetSkillResearchData(std::uint32_t id) const {
  const auto found = mSkillResearch.find(id);
  // Points into the map: later entries don't move it, but BeginLogin makes it invalid.
  return found == mSkillResearch.end() ? nullptr : &found->second;
}

std::vector<TRESEARCH> SkillDatas::GetSkillResearchDatas(int vehicleType) const {
  std::vector<TRESEARCH> all;
  for (const auto& [id, one] : mSkillResearch)
    if (int(one.vehicle_type) == vehicleType) all.push_back(one);
  return all;
}

bool SkillDatas::IsCanShowResearch(int vehicleType) const {
  return IsResearchOpen(vehicleType, [this](const StdScience& skill) {
    int sum = 0;
    // Adds up the skill's levels on all pages: 3 on one and 2 on another count as 5.
    for (const auto& [key, one] : mSkillDatas)
      if (key.second == skill.id) sum += int(one.science_level);
    return sum;
  });
}

bool SkillDatas::TakesResearch() const {
  return std::ranges::any_of(kKindsWithSkills, [this](int type) {
    return std::ranges::any_of(ResearchOf(type), [this](const StdScience* row) {
      const TRESEARCH* own = GetSkillResearchData(std::uint32_t(row->id));
      // Research that hasn't begun has no record and counts as having levels left.
      return !own || std::int64_t(own->research_level) < row->max_level;
    });
  });
}

// Whether a tier that is open and not full takes an item that the player has.
bool SkillDatas::RedPoint(int vehicleType) const {
  const auto drives = [&](const auto& vehicle) { return int(vehicle->VehicleType()) == vehicleType; };
  if (std::ranges::none_of(VehicleDatas::Ins().CurVehicleBattleList(), drives)) return false;
  const std::uint32_t page = SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(vehicleType);
  const auto tiers = ScienceTiers(vehicleType);
  const auto states = StatesOf(tiers, LevelsOn(page));
  // States and tiers share their index. An open tier with 4 points and a cap of 5 counts if the
  // player has its item; with 5 points it doesn't.
  for (std::size_t i = 0; i < tiers.size(); ++i)
    if (states[i].open && states[i].points < tiers[i].cap && ItemManager::GetItemCount(tiers[i].item) > 0) return true;
  return false;
}

bool SkillDatas::RedPoint() const {
  return std::ranges::any_of(kKindsWithSkills, [this](int type) { return RedPoint(type); });
}

void SkillDatas::BeginLogin() {
  mSkillDatas.clear();
  mSkillPointData.clear();
  mSkillResearch.clear();
  mSkillResetTime = 0;
  mSkillResetCost = mSkillResetCurrencyType = 0;
}

void SkillDatas::Take(const TSM_SCIENCE& science) {
  // Not every answer repeats these.
  if (science.reset_time) mSkillResetTime = std::int64_t(science.reset_time);
  if (science.reset_cost) mSkillResetCost = science.reset_cost;
  if (science.cost_type) mSkillResetCurrencyType = science.cost_type;
  // Unlike the values above, 0 is taken over too.
  mExpStore = science.exp_store;
  // Entries replace those with the same key, and whatever the message doesn't mention stays.
  for (const TSKILLPOINT& one : science.sk_list) mSkillPointData[{one.page_idx, int(one.tier)}] = int(one.skill_count);
  for (const TSCIENCE& one : science.science) mSkillDatas[{one.page_idx, one.science_id}] = one;
  for (const TRESEARCH& one : science.research) mSkillResearch[one.id] = one;
}
