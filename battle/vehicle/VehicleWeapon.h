#pragma once

#include "battle/vehicle/VehicleEquipment.h"
#include "battle/vehicle/VehicleWeaponFireSlot.h"
#include "rules/battle/WeaponValues.h"

#include <memory>

class BattleSkillBase;
class VehicleWeaponGroup;

// A gun or launcher in one slot.
class VehicleWeapon final : public VehicleEquipment, public WeaponValues {
public:
  VehicleWeapon(VehicleBase& vehicle, const VehicleEquipInfo& info);

  std::shared_ptr<BattleSkillBase> MainWeaponSkill;  // fires it; null until all weapons of the vehicle are loaded
  std::weak_ptr<VehicleWeaponGroup> WeaponGroup;
  void CreateWeaponSkill(BattleSkillBase* GroupSkill);

  std::string ModelResource() const;
  std::span<VehicleWeaponFireSlot> WeaponFireSlots() const;  // one for each of its models
  engine::Vec3 GetMainWeaponFirePos() const;  // where its shells leave; the vehicle's place without a model

  // What its shells hit: not the own vehicle, but the player's when another one fires.
  std::uint32_t BulletTargetLayer;
  static std::uint32_t DefaultBulletTargetLayer();
  std::uint32_t GetBulletTargetLayer() const;
  bool bEnableBulletAutoAimToTarget = true;  // homing ones may steer

  void PlayFireEffect(const BattleSkillBase& Skill);  // nothing for another weapon's skill

  // ---- messages from the server
  void UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props) override;
  void UpdateEquipmentBulletSkill(const PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS& EquipState);
  void UpdateEquipmentIncBulletCount(int IncCount);
  void UpdateEquipmentDecSkillCD(float DecCD);  // s
  void UpdateReloadCD();                        // tells the skill
  void OnRelive();

protected:
  std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) override;

private:
  bool mServerValues;  // they come from a server, not from the tables
};
