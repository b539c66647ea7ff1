#pragma once

#include "battle/vehicle/VehicleEquipment.h"

// A gun or launcher in one slot.
class VehicleWeapon final : public VehicleEquipment {
public:
  VehicleWeapon(VehicleBase& vehicle, const VehicleEquipInfo& info);

  float WeaponFireRotateSpeed = 0, WeaponFireYawRotateSpeed = 0;  // degrees a second
  float FireYawAngleMin = 0, FireYawAngleMax = 0;                 // against the hull, degrees
  float FireTurretAnimAomunt = 0, FireBodyAnimAomunt = 0;         // recoil: metres, degrees

  std::string ModelResource() const;
  engine::Vec3 GetMainWeaponFirePos() const;  // where its shells leave; the vehicle's place without a model
  void UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props) override;

protected:
  std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) override;
};

// All weapons of one type on a vehicle. One group is active: the player aims and fires with it.
class VehicleWeaponGroup {
public:
  explicit VehicleWeaponGroup(EVehicleEquipmentType type) : WeaponType(type) {}
  const EVehicleEquipmentType WeaponType;
  bool WeaponActived = false;
  const std::vector<std::shared_ptr<VehicleWeapon>>& GetWeapons() const { return mWeapons; }
  void AddWeapon(std::shared_ptr<VehicleWeapon> weapon);
  void UpdatePropertys(const VehicleWeapon& weapon);  // the last one's numbers count for all

  float WeaponFireRotateSpeed = 0, WeaponFireYawRotateSpeed = 0;
  float FireYawAngleMin = 0, FireYawAngleMax = 0;

private:
  std::vector<std::shared_ptr<VehicleWeapon>> mWeapons;
};
