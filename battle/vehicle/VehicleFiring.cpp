// VehicleBase: its skills, and the effects of a shot on the vehicle itself.
#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/passives/ActorSKillPassiveManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"

// Created on first use, as are the two managers below. The pointer is still null while the manager
// is being constructed, so its constructor must not call this method, or it would recurse.
ActorSkillManager& VehicleBase::SkillManager() {
  if (!skills_) skills_ = std::make_unique<ActorSkillManager>(*this);
  return *skills_;
}
ActorSKillPassiveManager& VehicleBase::SkillPassiveManager() {
  if (!passives_) passives_ = std::make_unique<ActorSKillPassiveManager>(*this);
  return *passives_;
}
BattleEffectManager& VehicleBase::EffectManager() {
  if (!effects_) effects_ = std::make_unique<BattleEffectManager>(*this);
  return *effects_;
}

void VehicleBase::OnSkillCast(const SkillCastAction& cast) {
  constexpr int kNoTarget = -998;  // below it, the cast has only a position
  const auto skill = SkillManager().GetSkillByID(cast.m_iSkillID);
  if (!skill) return;
  // A target of -998 or more is passed on, including -1; -999 becomes none. A negative time is
  // raised to 0 first, because converting it to unsigned would be undefined.
  skill->OnServerTriggerSkill({.at = cast.m_vTargetPos,
                               .target = cast.m_iTargetID >= kNoTarget ? std::optional(cast.m_iTargetID) : std::nullopt,
                               .preTurn = cast.GameTurn,
                               .curTurn = LockStepManager::Instance().GameTurn(),
                               .TriggerTime = std::uint32_t(std::max(0.f, cast.m_fTimeStamp))});
  // An mCount of 1 with an mMaxCount of 3 is passed on as 0 and 3.
  skill->OnServerTriggerSkillFinished(cast.mCount - 1, cast.mMaxCount);
}

void VehicleBase::PlayFireEffect(const BattleSkillBase& Skill) {
  // A skill without a weapon owner skips only this effect; the weapon groups below still get the
  // call.
  if (VehicleVisual* visual = GetVehicleVisual(); visual && Skill.WeaponOwner())
    visual->PlayFireEffect(*Skill.WeaponOwner());
  for (const auto& group : GetVehicleWeapons()) group->PlayFireEffect(Skill);
  OnFired();
  // Comes last, so listeners run after OnFired.
  BattleEvents::Ins().fired(this);
}

std::unique_ptr<VehicleCollimation> VehicleBase::CreateVehicleCollimation() {
  return std::make_unique<VehicleCollimation>(*this);
}

void VehicleBase::OutlineVehicle(bool Outline) {
  if (VehicleVisual* visual = GetVehicleVisual()) visual->Materials().Outline(Outline);
  // Parts whose model hasn't loaded yet are skipped, and the request isn't kept for them.
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().Outline(Outline);
}
