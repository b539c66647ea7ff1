#pragma once

#include "battle/weapons/skills/EffectSkill.h"

class VehicleWeaponGroup;

// A special skill that aims first: one press arms it, the next one casts it, and until then it can be cancelled. While
// it is armed, the gun's line reaches as far as the skill does.
class CanceledEffectSkill : public EffectSkill {
public:
  bool IsCanceledSkill() const override { return true; }
  bool IsActived() const override { return startEffectSkill_; }
  void CancelSkill() override;
  void OnClientStartSkill() override;
  bool CanTrigger(bool IgnorClientStart) const override;
  void UpdateSkill(float DeltaTime) override;

protected:
  void SendToServerTriggerSkill() override;
  virtual void OnChangeSKillStage(bool /*isActive*/) {}  // it begins to aim, or ends

private:
  void SetStage(bool active);
  void CancelOthers();
  void ReplaceRangeOf(const std::shared_ptr<VehicleWeaponGroup>& by);  // null: no farther than the weapons

  bool startEffectSkill_ = false;
  int triggerSkillFlag_ = 0;                  // presses since it was cancelled
  std::weak_ptr<VehicleWeaponGroup> aimsBy_;  // whose range it has changed
};
