/*
 * Reads a vehicle's abilities from its row, and computes how waiting time and power change with an
 * ability's level.
 */
#include "rules/garage/VehicleAbilities.h"

#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

std::vector<ProtoVehicleSkill> VehicleAbilities::Of(std::int64_t vehicle) {
  const auto* row = GetMetaData<StdVehicleSkill>(vehicle);
  if (!row) return {};
  std::vector<ProtoVehicleSkill> list{{row->Skill1, row->Skillstage1, row->SkillLv1},
                                      {row->Skill2, row->Skillstage2, row->SkillLv2},
                                      {row->Skill3, row->Skillstage3, row->SkillLv3},
                                      {row->Skill4, row->Skillstage4, row->SkillLv4},
                                      {row->Skill5, row->Skillstage5, row->SkillLv5}};
  // Places without an ability hold 0; the others keep their order.
  std::erase_if(list, [](const ProtoVehicleSkill& skill) { return skill.SkillID == 0; });
  return list;
}

int VehicleAbilities::Wait(const StdScience& ability, int level) {
  // Levels below 1 count as 1, which has the full wait. With 30000 and 1000, level 3 waits 30000 -
  // 1000 * 2 = 28000; the result stops at 0.
  return std::max(int(ability.cd_par1 - ability.cd_par2 * (std::max(level, 1) - 1)), 0);
}

int VehicleAbilities::Power(const StdScience& ability, int level) {
  // With 100 and 10, level 4 has 100 + 10 * 3 = 130.
  return int(ability.actionid1_par1 + ability.actionid1_par3 * (std::max(level, 1) - 1));
}
