#pragma once

#include "battle/vehicle/VehicleWeapon.h"

// What is mounted on a vehicle. Part of VehicleBase.
class VehicleParts {
public:
  // Makes what the server lists, or, without lists, what the vehicle's slots hold at first. `finished` is called once
  // all weapons are there, also when there are none.
  using Weapons = std::optional<std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO>>;
  void CreateVehicleEquipments(const Weapons& EquipInfos, VoidFunctionCallback finished);

  const std::vector<std::shared_ptr<VehicleEquipment>>& GetVehicleEquipments() const { return mVehicleEquipments; }
  const std::vector<std::shared_ptr<VehicleWeaponGroup>>& GetVehicleWeapons() const { return mVehicleWeapons; }
  std::shared_ptr<VehicleEquipment> GetVehicleEquipmentBySlotID(int SlotID) const;

  std::shared_ptr<VehicleWeaponGroup> ActivedWeapon;  // null before the first weapon is there
  void ActiveWeapon(std::shared_ptr<VehicleWeaponGroup> group);
  void ActiveWeapon(EVehicleEquipmentType type);

protected:
  void ClearEquipments();

private:
  VehicleBase& Self();
  VehicleWeaponGroup& GetWeaponGroupBySlot(const StdEquipSlot& slot);

  std::vector<std::shared_ptr<VehicleEquipment>> mVehicleEquipments;
  std::vector<std::shared_ptr<VehicleWeaponGroup>> mVehicleWeapons;
};
