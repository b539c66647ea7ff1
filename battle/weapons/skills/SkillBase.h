#pragma once

#include "base/Tracked.h"

class VehicleBase;
class VehicleWeapon;
struct StdBullet;
struct StdScience;
struct StdSkill;

// Root of a vehicle's three families of skills: those of its weapons (BattleSkillBase), of race items, and passive
// ones.
class SkillBase : public Tracked {
public:
  virtual Ref<VehicleBase> VehicleOwner() const { return mOwner; }
  virtual Ref<VehicleWeapon> WeaponOwner() const { return mWeapon; }  // empty for a skill without weapon
  virtual const StdSkill* SkillInfo() const { return mSkillInfo; }
  virtual const StdScience* ScienceInfo() const { return mScience; }  // what granted it; null for a weapon's skill
  virtual const StdBullet* BulletInfo() const { return mSkillBullet; }
  virtual void UpdateSkill(float /*DeltaTime*/) {}
  virtual void DestoryClearUp() {
    mOwner = nullptr;
    mWeapon = nullptr;
    mSkillInfo = nullptr;
    mSkillBullet = nullptr;
    mScience = nullptr;
  }

protected:
  Ref<VehicleBase> mOwner;
  Ref<VehicleWeapon> mWeapon;
  const StdSkill* mSkillInfo = nullptr;
  const StdBullet* mSkillBullet = nullptr;
  const StdScience* mScience = nullptr;
};
