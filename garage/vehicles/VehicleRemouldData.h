#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_VEHICLE.h"

#include <vector>

struct StdVehicleStudySkill;

// An ability that a vehicle can have: the rank that opens it, and its prices (SkillLevelUpCost).
struct ProtoVehicleSkill {
  std::int32_t SkillID = 0, UnlockRank = 0, SkillLevUpformula = 0;  // the first of StdScience
};

// How far the abilities of the player's vehicles have come, as the server tells.
struct VehicleRemouldData : LoginDatas<VehicleRemouldData> {
  using Skill = PROTO_VEHICLE::stRemouldSkill;
  std::vector<Skill> mStVSRemouldSkillList;

  void AddVSRemouldskillData(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_LIST& list);  // in place of all that there were
  void UpdateVSRemouldSkill(const PROTO_VEHICLE::TSM_VEHICLE_REMOULD_UPDATE& update);
  void DeleteVSRemouldSkillDataByVehicleID(std::uint32_t vehicle);

  const Skill* GetVSRemouldSkill(std::uint32_t vehicle, std::uint32_t skill) const;  // or null
  std::vector<Skill> GetVsRemouldSkillList(std::uint32_t vehicle) const;

  // What the tables have for a vehicle.
  static std::vector<ProtoVehicleSkill> GetProtoVehicleSkillList(std::int64_t vehicle);
  static std::vector<const StdVehicleStudySkill*> GetCurSelectVehicleStudySkill(std::int64_t vehicle);
};
