#pragma once

#include "battle/vehicle/VehicleWeaponGroup.h"

// What is mounted on a vehicle. Part of VehicleBase.
class VehicleParts {
public:
  // Makes what the server lists, or, without lists, what the vehicle's slots hold at first. `finished` is called once
  // all weapons are there and have their skills, also when there are none.
  using Weapons = std::optional<std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO>>;
  using Props = std::vector<PROTO_ARENA_LOGIC::TProp>;
  void CreateVehicleEquipments(const Weapons& EquipInfos, const Props& VehicleProps, VoidFunctionCallback finished);

  const std::vector<std::shared_ptr<VehicleEquipment>>& GetVehicleEquipments() const { return mVehicleEquipments; }
  const std::vector<std::shared_ptr<VehicleWeaponGroup>>& GetVehicleWeapons() const { return mVehicleWeapons; }
  std::shared_ptr<VehicleEquipment> GetVehicleEquipmentBySlotID(int SlotID) const;

  std::shared_ptr<VehicleWeaponGroup> ActivedWeapon;  // null before the first weapon is there
  void ActiveWeapon(std::shared_ptr<VehicleWeaponGroup> group);
  void ActiveWeapon(EVehicleEquipmentType type);

  // What the server says of a weapon. What comes before the weapon is kept for it.
  void AddEquipmentSkillState(const PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS& state);
  void AddEquipmentFireState(const PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE& state);

protected:
  virtual void OnMounted(VehicleEquipment& /*part*/) {}  // its model is there
  void ClearEquipments();

private:
  VehicleBase& Self();
  VehicleWeaponGroup& GetWeaponGroupBySlot(const StdEquipSlot& slot);
  void Mount(std::shared_ptr<VehicleEquipment> part);
  void CreateWeaponsFinished();

  std::vector<std::shared_ptr<VehicleEquipment>> mVehicleEquipments;
  std::vector<std::shared_ptr<VehicleWeaponGroup>> mVehicleWeapons;
  bool bWeaponCreateFinished = false;
  std::vector<PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS> mSkillStates;  // until then
  std::vector<PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE> mFireStates;
};
