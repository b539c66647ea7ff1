#pragma once

#include "battle/weapons/skills/CannonCassetteSkill.h"

// A launcher of guided missiles. While an enemy is in front of the gun it locks on them, and its missiles follow them.
// Without an enemy it fires at once, in the gun's direction. `Gun`: how it reloads.
template <class Gun> class GuidedSkill : public Gun {
public:
  void UpdateSkill(float DeltaTime) override;
  bool LocksOn() const override { return true; }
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
  void CDFinished() override;  // notifies the player that the next one is ready
};
class TargetRocketCassetteSkill final : public GuidedSkill<CannonCassetteSkill> {};
