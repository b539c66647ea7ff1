#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/VehicleAbilities.h"

#include <vector>

struct StdVehicleStudySkill;

// The levels of the abilities of the player's vehicles, from the server.
struct VehicleRemouldData : LoginDatas<VehicleRemouldData> {
  using Skill = PROTO_VEHICLE::stRemouldSkill;
  std::vector<Skill> mStVSRemouldSkillList;

  void AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list);  // replaces all levels
  void UpdateVSRemouldSkill(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_UPDATE& update);
  void DeleteVSRemouldSkillDataByVehicleID(std::uint32_t vehicle);

  const Skill* GetVSRemouldSkill(std::uint32_t vehicle, std::uint32_t skill) const;  // or null
  std::vector<Skill> GetVsRemouldSkillList(std::uint32_t vehicle) const;

  int LevelOf(std::uint32_t vehicle, std::uint32_t skill) const;  // 1 if the ability was never upgraded

  // The skills that the tables define for a vehicle.
  static std::vector<ProtoVehicleSkill> GetProtoVehicleSkillList(std::int64_t vehicle) {
    return VehicleAbilities::Of(vehicle);
  }
};
