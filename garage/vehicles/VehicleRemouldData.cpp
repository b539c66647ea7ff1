/*
 * Keeps the abilities of all the player's vehicles in one flat list, where vehicle and skill id
 * together identify a record. A full list replaces everything, an update overwrites or appends,
 * and deleting a vehicle's data drops all its records. The two table readers at the end use none
 * of this state.
 */
#include "garage/vehicles/VehicleRemouldData.h"

#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

void VehicleRemouldData::AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list) {
  mStVSRemouldSkillList = list.RemouldSkillList;
}

void VehicleRemouldData::UpdateVSRemouldSkill(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_UPDATE& update) {
  // The lookup gives a const pointer into the list, so its distance from the start serves as the
  // index to write to. It is looked up anew for each record, because appending may move the list's
  // storage.
  for (const Skill& skill : update.RemouldSkillList)
    if (const Skill* same = GetVSRemouldSkill(skill.VehicleStdID, skill.SkillID))
      mStVSRemouldSkillList[std::size_t(same - mStVSRemouldSkillList.data())] = skill;
    else
      mStVSRemouldSkillList.push_back(skill);
}

void VehicleRemouldData::DeleteVSRemouldSkillDataByVehicleID(std::uint32_t vehicle) {
  std::erase_if(mStVSRemouldSkillList, [vehicle](const Skill& skill) { return skill.VehicleStdID == vehicle; });
}

const VehicleRemouldData::Skill* VehicleRemouldData::GetVSRemouldSkill(std::uint32_t vehicle, std::uint32_t skill) const {
  // The result points into the list itself, so it must not be kept across a change of the list.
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
  const auto* row = GetMetaData<StdVehicleSkill>(vehicle);
  if (!row) return {};
  std::vector<ProtoVehicleSkill> list{{row->Skill1, row->Skillstage1, row->SkillLv1}, {row->Skill2, row->Skillstage2, row->SkillLv2},
                                      {row->Skill3, row->Skillstage3, row->SkillLv3}, {row->Skill4, row->Skillstage4, row->SkillLv4},
                                      {row->Skill5, row->Skillstage5, row->SkillLv5}};
  // Unused columns have id 0. The rest close up, so a position isn't a column number: of the ids
  // 7, 0 and 9, the 9 comes second.
  std::erase_if(list, [](const ProtoVehicleSkill& skill) { return skill.SkillID == 0; });
  return list;
}

std::vector<const StdVehicleStudySkill*> VehicleRemouldData::GetCurSelectVehicleStudySkill(std::int64_t vehicle) {
  constexpr int kMost = 10;
  std::vector<const StdVehicleStudySkill*> list;
  // Row ids are ten times the vehicle's id plus 1 to 10, so vehicle 12 has 121 to 130. A gap is
  // skipped and doesn't end the search.
  for (int number = 1; number <= kMost; ++number)
    if (const auto* row = GetMetaData<StdVehicleStudySkill>(vehicle * 10 + number)) list.push_back(row);
  return list;
}
