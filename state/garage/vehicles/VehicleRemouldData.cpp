#include "state/garage/vehicles/VehicleRemouldData.h"

#include "tables/rows_vehicle.h"

#include <algorithm>
#include <iterator>

void VehicleRemouldData::AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list) {
  mStVSRemouldSkillList = list.RemouldSkillList;
}

void VehicleRemouldData::UpdateVSRemouldSkill(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_UPDATE& update) {
  for (const Skill& skill : update.RemouldSkillList)
    if (const Skill* same = GetVSRemouldSkill(skill.VehicleStdID, skill.SkillID))
      mStVSRemouldSkillList[std::size_t(same - mStVSRemouldSkillList.data())] = skill;
    else
      mStVSRemouldSkillList.push_back(skill);
}

void VehicleRemouldData::DeleteVSRemouldSkillDataByVehicleID(std::uint32_t vehicle) {
  std::erase_if(mStVSRemouldSkillList, [vehicle](const Skill& skill) { return skill.VehicleStdID == vehicle; });
}

const VehicleRemouldData::Skill* VehicleRemouldData::GetVSRemouldSkill(std::uint32_t vehicle,
                                                                       std::uint32_t skill) const {
  const auto found = std::ranges::find_if(
      mStVSRemouldSkillList, [=](const Skill& one) { return one.VehicleStdID == vehicle && one.SkillID == skill; });
  return found == mStVSRemouldSkillList.end() ? nullptr : &*found;
}

std::vector<VehicleRemouldData::Skill> VehicleRemouldData::GetVsRemouldSkillList(std::uint32_t vehicle) const {
  std::vector<Skill> list;
  std::ranges::copy_if(mStVSRemouldSkillList, std::back_inserter(list),
                       [vehicle](const Skill& skill) { return skill.VehicleStdID == vehicle; });
  return list;
}

int VehicleRemouldData::LevelOf(std::uint32_t vehicle, std::uint32_t skill) const {
  const Skill* stored = GetVSRemouldSkill(vehicle, skill);
  return stored ? int(stored->SkillLV) : 1;
}
