/*
 * Adds a target lock to two kinds of gun. UpdateSkill runs the lock's time down while the turret
 * aims at a target, IsValid holds fire until it is over, and the cast then carries that target.
 * When the server's trigger comes, the rockets start as a volley.
 */
#include "battle/weapons/skills/TargetRocketSkill.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/skills/Volley.h"

#include <algorithm>

template class GuidedSkill<CannonSkill>;
template class GuidedSkill<CannonCassetteSkill>;

template <class Gun> Ref<VehicleBase> GuidedSkill<Gun>::Target() const {
  return this->mOwner ? this->mOwner->GetTurretFireAimedTarget() : nullptr;
}

// ---- target lock

template <class Gun> void GuidedSkill<Gun>::ResetTargetLockingTime() {
  if (this->mWeapon) mTargetLockingTime = this->mWeapon->TargetLockTime;
}

template <class Gun> void GuidedSkill<Gun>::UpdateSkill(float DeltaTime) {
  Gun::UpdateSkill(DeltaTime);
  const auto group = this->WeaponGroup();
  // A rack is loaded with one rocket left, other guns only after their whole cooldown.
  const bool loaded = this->IsCassetteSkill() ? this->Count() > 0 : this->CurCDT() >= this->SkillCDT();
  if (group && group->WeaponActived && loaded && Target())
    mTargetLockingTime -= DeltaTime;
  else
    ResetTargetLockingTime();
}

template <class Gun> bool GuidedSkill<Gun>::IsLockingTarget() const { return Target() && mTargetLockingTime > 0; }

template <class Gun> engine::Color GuidedSkill<Gun>::LockedColor() const {
  return Target() ? SkillColors::CDGreen : engine::Color{1, 1, 1, 1};
}

template <class Gun> float GuidedSkill<Gun>::LockTargetCD() const {
  const float whole = this->mWeapon ? this->mWeapon->TargetLockTime : 0;
  // The share still to wait: 0.5 s left of 2 s gives 0.25. A weapon without lock time gives 0 and
  // avoids the division.
  return whole > 0 ? engine::Clamp01(mTargetLockingTime / whole) : 0;
}

// ---- firing

template <class Gun> bool GuidedSkill<Gun>::IsValid() const {
  if (this->IsManualReloading() || !this->mOwner) return false;
  if (!Target()) return this->mOwner->IsFireDirectionAlignmentCameraDirection();
  const auto group = this->WeaponGroup();
  // An inactive group doesn't wait for the lock, which UpdateSkill would keep at its full time.
  return !IsLockingTarget() || !group || !group->WeaponActived;
}

template <class Gun> void GuidedSkill<Gun>::SendToServerTriggerSkill() {
  if (this->mOwner) this->SendCast(this->mOwner->GetAimedFireTargetPosition(false), Target());
}

template <class Gun> void GuidedSkill<Gun>::OnServerTriggerSkill(const SkillTrigger& trigger) {
  this->mCastAsked = this->kLongAgo;
  if (!trigger.target || !this->mOwner || this->mOwner->IsDie()) return;
  const Battlefield* arena = Battlefield::Now();
  // The target is looked up from its id only now. If there is no arena, the volley gets the
  // position alone.
  FireVolley(*this, trigger, {.at = trigger.at, .target = arena ? arena->GetVehicle(*trigger.target) : nullptr});
}

void TargetRocketSkill::CDFinished() {
  constexpr int kReady = 50008;
  CannonSkill::CDFinished();
  if (mOwner && mOwner->IsLocalVehicle()) mOwner->EffectManager().PlayEffect(kReady);
}
