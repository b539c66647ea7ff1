#pragma once

#include "battle/weapons/skills/CannonCassetteSkill.h"

// A launcher of guided missiles. While an enemy stands in front of the gun it locks on them, and then its missiles
// follow them. Without an enemy there it fires at once, to where the gun points. `Gun`: how it loads.
template <class Gun> class GuidedSkill : public Gun {
public:
  void UpdateSkill(float DeltaTime) override;
  bool IsLockingTarget() const override;
  engine::Color LockedColor() const override;
  float LockTargetCD() const override;  // 1: it has just begun, 0: locked
  bool IsValid() const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
  void ResetTargetLockingTime();

protected:
  void SendToServerTriggerSkill() override;

private:
  Ref<VehicleBase> Target() const;
  float mTargetLockingTime = 0;  // s left
};

class TargetRocketSkill final : public GuidedSkill<CannonSkill> {
protected:
  void CDFinished() override;  // the player hears that the next one is ready
};
class TargetRocketCassetteSkill final : public GuidedSkill<CannonCassetteSkill> {};
