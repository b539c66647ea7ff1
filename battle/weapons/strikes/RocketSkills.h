#pragma once

#include "battle/weapons/bullets/FlyingBullet.h"
#include "battle/weapons/skills/CanceledEffectSkill.h"

// Unguided rockets at the point under the crosshair. Each one reports its hits at once.
class RocketSkill : public CanceledEffectSkill {
protected:
  engine::Vec3 GetSkillCastPos() const override;
  BulletValues RocketValues(float range) const;
};

// A salvo from all tubes of the vehicle's rocket pods. While it aims at an enemy, the vehicle shows that it is locked
// on.
class HERocketSkill final : public RocketSkill {
public:
  bool IsLockingTarget() const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

protected:
  void OnLockTarget(bool isLock) override;
  void OnChangeSKillStage(bool) override { OnLockTarget(IsLockingTarget()); }

private:
  bool mLockStage = false;  // that is shown
};

// One that comes down from above the vehicle.
class TacticsRocketSkill final : public RocketSkill {
public:
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
};

// Straight on at one speed, until it hits something or has flown too far.
class RocketSkillBullet final : public FlyingBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;

private:
  engine::Vec3 mDir, mPos;
  float mBulletMoveDistance = 0;
};
