#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/VehicleAbilities.h"

#include <vector>

// The levels of the abilities of the player's vehicles, from the server.
struct VehicleRemouldData : LoginDatas<VehicleRemouldData> {
  using Skill = PROTO_VEHICLE::stRemouldSkill;
  std::vector<Skill> mStVSRemouldSkillList;

  void AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list);  // replaces all levels
  void UpdateVSRemouldSkill(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_UPDATE& update);
  void DeleteVSRemouldSkillDataByVehicleID(std::uint32_t vehicle);

  const Skill* GetVSRemouldSkill(std::uint32_t vehicle, std::uint32_t skill) const;  // or null
  std::vector<Skill> GetVsRemouldSkillList(std::uint32_t vehicle) const;

  // The abilities that the tables define for a vehicle, and those that its study has added.
  static std::vector<ProtoVehicleSkill> GetProtoVehicleSkillList(std::int64_t vehicle);
};
