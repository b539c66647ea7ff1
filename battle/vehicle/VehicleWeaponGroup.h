#pragma once

#include "battle/vehicle/VehicleWeapon.h"

// All weapons of one type on a vehicle, with one set of numbers: the last weapon's. One group is active: the player
// aims and fires with it.
class VehicleWeaponGroup : public WeaponValues, public std::enable_shared_from_this<VehicleWeaponGroup> {
public:
  VehicleWeaponGroup(VehicleBase& vehicle, EVehicleEquipmentType type);

  const EVehicleEquipmentType WeaponType;
  bool WeaponActived = false;
  const bool WeaponTriggerNeedActived;    // must be active to fire; mines needn't
  int CollimationStarType = 0;            // the look of its crosshair
  bool WeaponLockAimedNonTarget() const;  // false for those that fire without a pause

  const std::vector<std::shared_ptr<VehicleWeapon>>& GetWeapons() const { return mWeapons; }
  void AddWeapon(std::shared_ptr<VehicleWeapon> weapon);
  void UpdatePropertys(const VehicleWeapon& weapon);
  void CreateWeaponFinished();  // all weapons of the vehicle are loaded: creates their skills
  std::shared_ptr<VehicleWeapon> GetVehicleEquipmentBySlotID(int SlotID) const;
  engine::Vec3 GetMainWeaponFirePos() const;  // of the first weapon; zero without one

  float GetFireDistanceMax() const { return ReplaceFireDistanceMax > 0 ? ReplaceFireDistanceMax : FireDistanceMax; }
  float ReplaceFireDistanceMax = -1;  // while a skill changes the range

  // ---- firing
  std::shared_ptr<BattleSkillBase> GroupSkill;  // fires several weapons in turn; null for a single one
  BattleSkillBase* MainWeaponSkill() const;     // the one whose turn it is; null without weapons
  bool CanAutoReload() const;                   // any of its magazines fills by itself
  int BulletMaxCount() const;
  bool CanManualReloadSkill() const;
  void ManualReloadSkill();
  void PlayFireEffect(const BattleSkillBase& Skill);  // any weapon of the vehicle has fired

  // ---- the crosshair's spread: shares of the way from the least to the most, 0 to 1
  float GetSkillFireCollimationScale() const { return mSkillFireCollimationScale; }
  float GetFireRotateCollimationScale() const { return mFireRotateCollimationScale; }
  float GetMoveCollimationScale() const { return mMoveCollimationScale; }
  float GetFireYawAngleCollimationScale() const { return mFireYawAngleCollimationScale; }
  void UpdateCollimationScale(float DeltaTime);

private:
  Ref<VehicleBase> mVehicle;
  std::vector<std::shared_ptr<VehicleWeapon>> mWeapons;
  float mSkillFireCollimationScale = 0, mFireRotateCollimationScale = 0, mMoveCollimationScale = 0,
        mFireYawAngleCollimationScale = 0;
  float mFireStateTime = 0;  // s; left of the time after a shot in which the spread stays
  float mCacheYawAngleFactor = 0;
};
