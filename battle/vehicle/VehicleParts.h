#pragma once

#include "battle/vehicle/VehicleWeaponGroup.h"

// What is mounted on a vehicle. Part of VehicleBase.
class VehicleParts {
public:
  // Creates the listed equipment or, without lists, the initial equipment of the vehicle's slots. `finished` is called
  // once all weapons are loaded and have their skills, also if there are none.
  using Weapons = std::optional<std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO>>;
  using Props = std::vector<PROTO_ARENA_LOGIC::TProp>;
  void CreateVehicleEquipments(const Weapons& EquipInfos, const Props& VehicleProps, VoidFunctionCallback finished);

  const std::vector<std::shared_ptr<VehicleEquipment>>& GetVehicleEquipments() const { return vehicleEquipments_; }
  const std::vector<std::shared_ptr<VehicleWeaponGroup>>& GetVehicleWeapons() const { return vehicleWeapons_; }
  std::shared_ptr<VehicleEquipment> GetVehicleEquipmentBySlotID(int SlotID) const;

  std::shared_ptr<VehicleWeaponGroup> ActivedWeapon;  // null before the first weapon is loaded
  void ActiveWeapon(std::shared_ptr<VehicleWeaponGroup> group);
  void ActiveWeapon(EVehicleEquipmentType type);

  // The server's data about a weapon. It is stored if the weapon isn't loaded yet.
  void AddEquipmentSkillState(const PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS& state);
  void AddEquipmentFireState(const PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE& state);

  // States of all parts, also of those that aren't loaded yet.
  void SetPartsCanFire(bool can);
  void SetOnlyRocketsFire(bool only);

protected:
  virtual void OnMounted(VehicleEquipment& /*part*/) {}  // its model is loaded
  void ClearEquipments();

private:
  VehicleBase& Self();
  VehicleWeaponGroup& GetWeaponGroupBySlot(const StdEquipSlot& slot);
  void LoadAmmo(const VehicleEquipInfo& part);
  void LoadPlate(const VehicleEquipInfo& part);
  void LoadWeapons(std::span<const VehicleEquipInfo> parts, VoidFunctionCallback finished);
  void Mount(std::shared_ptr<VehicleEquipment> part);
  void CreateWeaponsFinished();

  std::vector<std::shared_ptr<VehicleEquipment>> vehicleEquipments_;
  std::vector<std::shared_ptr<VehicleWeaponGroup>> vehicleWeapons_;
  bool weaponCreateFinished_ = false, partsCanFire_ = true, onlyRocketsFire_ = false;
  std::vector<PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS> skillStates_;  // until then
  std::vector<PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE> fireStates_;
};
