/*
 * Puts an aiming stage between the button and the cast. A press after the cooldown starts the
 * stage, a second one lets the cast go out, and sending or cancelling it resets both. While the
 * stage lasts, the active weapon group borrows this skill's range.
 */
#include "battle/weapons/skills/CanceledEffectSkill.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "tables/rows_science.h"

void CanceledEffectSkill::OnClientStartSkill() {
  EffectSkill::OnClientStartSkill();
  if (!mOwner || mOwner->IsDie() || CurCDT() < SkillCDT()) return;
  // Must come before the flag is set: a cancelled skill clears the owner's CanceledSkillTriggered,
  // which would wipe out the mark of this one.
  CancelOthers();
  mOwner->CanceledSkillTriggered = true;
  ++triggerSkillFlag_;
  SetStage(true);
}

// Only one skill aims at a time.
void CanceledEffectSkill::CancelOthers() {
  if (!SkillManager) return;
  for (const auto& other : SkillManager->Skills())
    if (other.get() != this && other->IsCanceledSkill() && other->IsActived()) other->CancelSkill();
}

bool CanceledEffectSkill::CanTrigger(bool IgnorClientStart) const {
  return IsRemote() || (triggerSkillFlag_ >= 2 && EffectSkill::CanTrigger(IgnorClientStart));
}

void CanceledEffectSkill::SendToServerTriggerSkill() {
  EffectSkill::SendToServerTriggerSkill();
  CancelSkill();
}

void CanceledEffectSkill::CancelSkill() {
  triggerSkillFlag_ = 0;
  if (!IsActived()) return;  // another skill may be aiming now
  SetStage(false);
  if (mOwner) mOwner->CanceledSkillTriggered = false;
}

void CanceledEffectSkill::UpdateSkill(float DeltaTime) {
  EffectSkill::UpdateSkill(DeltaTime);
  if (!IsActived()) return;
  if (!mOwner || mOwner->IsDie()) return CancelSkill();
  // Follows a change of weapon while aiming: the old group gets -1 back and the new one takes the
  // range.
  ReplaceRangeOf(mOwner->ActivedWeapon);
}

void CanceledEffectSkill::SetStage(bool active) {
  if (std::exchange(startEffectSkill_, active) == active) return;
  OnChangeSKillStage(active);
  ReplaceRangeOf(active && mOwner ? mOwner->ActivedWeapon : nullptr);
}

void CanceledEffectSkill::ReplaceRangeOf(const std::shared_ptr<VehicleWeaponGroup>& by) {
  const auto before = aimsBy_.lock();
  if (before == by) return;
  if (before) before->ReplaceFireDistanceMax = -1;
  if (by && mScience) by->ReplaceFireDistanceMax = float(mScience->bombrange);
  aimsBy_ = by;
}
