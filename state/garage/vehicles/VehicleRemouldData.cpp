/*
 * Keeps one flat list of skill levels for all vehicles, looked up by the pair of vehicle and
 * skill. A full list from the server replaces it, and updates then change or extend single
 * entries. The same list decides which studied abilities join those from the tables.
 */
#include "state/garage/vehicles/VehicleRemouldData.h"

#include "rules/garage/VehicleStudy.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <iterator>

void VehicleRemouldData::AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list) {
  mStVSRemouldSkillList = list.RemouldSkillList;
}

// Merges the update: a known pair of vehicle and skill is overwritten in place, a new one is
// appended.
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

// The pointer leads into the list itself, so it is good only until the list next changes.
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

std::vector<ProtoVehicleSkill> VehicleRemouldData::GetProtoVehicleSkillList(std::int64_t vehicle) {
  constexpr int kAbility = 2;  // SkillType
  std::vector<ProtoVehicleSkill> list = VehicleAbilities::Of(vehicle);
  // A studied skill counts only if it is an ability and the server has sent a level for it. The
  // check against the list also covers skills added by this loop, so none is added twice.
  for (const StdVehicleStudySkill* added : VehicleStudy::SkillsOf(vehicle, VehicleStudy::kMostSkills))
    if (added->SkillType == kAbility && Ins().GetVSRemouldSkill(std::uint32_t(vehicle), std::uint32_t(added->Skill)) &&
        !std::ranges::count(list, added->Skill, &ProtoVehicleSkill::SkillID))
      list.push_back({.SkillID = std::int32_t(added->Skill), .UnlockRank = 1, .SkillLevUpformula = 1});
  return list;
}
