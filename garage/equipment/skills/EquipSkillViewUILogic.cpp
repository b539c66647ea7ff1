/*
 * Collects the skills that a weapon's slots can draw and shows them with their range of levels.
 * The slots name pools, and the pools name the skills.
 */
#include "garage/equipment/skills/EquipSkillViewUILogic.h"

#include "rules/garage/EquipSkills.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

void EquipSkillViewUILogic::ShowUI(const Param& param) {
  AttributeView::ShowUI(param);
  const auto equip = param.As<PROTO_VEHICLE::stEquip>();
  if (!equip) return;
  std::vector<AttributeKind> skills;
  std::set<int> pools;
  for (const EquipSkills::Place& place : EquipSkills::PlacesOf(*equip)) {
    // Slots can share a pool. With pools 3, 3 and 5, the second 3 is skipped, so its skills aren't
    // listed twice.
    if (!pools.insert(place.pool).second) continue;
    for (const std::uint32_t skill : EquipSkills::PoolOf(place.pool))
      if (const auto* row = GetMetaData<StdScience>(skill))
        skills.push_back({.id = skill,
                          .type = AttributeType::Skill,
                          .what = skill,
                          .lowest = std::max(row->init_level, 1),
                          .highest = std::max(row->max_level, 1)});
  }
  ShowKinds(skills, {});
}
