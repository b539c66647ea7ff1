// VehicleBase: its skills, and the effects of a shot on the vehicle itself.
#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/passives/ActorSKillPassiveManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"

ActorSkillManager& VehicleBase::SkillManager() {
  if (!mSkillManager) mSkillManager = std::make_unique<ActorSkillManager>(*this);
  return *mSkillManager;
}
ActorSKillPassiveManager& VehicleBase::SkillPassiveManager() {
  if (!mSkillPassiveManager) mSkillPassiveManager = std::make_unique<ActorSKillPassiveManager>(*this);
  return *mSkillPassiveManager;
}
BattleEffectManager& VehicleBase::EffectManager() {
  if (!mEffectManager) mEffectManager = std::make_unique<BattleEffectManager>(*this);
  return *mEffectManager;
}

void VehicleBase::OnSkillCast(const SkillCastAction& cast) {
  constexpr int kNoTarget = -998;  // below it, the cast has only a position
  const auto skill = SkillManager().GetSkillByID(cast.m_iSkillID);
  if (!skill) return;
  skill->OnServerTriggerSkill({.at = cast.m_vTargetPos,
                               .target = cast.m_iTargetID >= kNoTarget ? std::optional(cast.m_iTargetID) : std::nullopt,
                               .preTurn = cast.GameTurn,
                               .curTurn = LockStepManager::Instance().GameTurn(),
                               .TriggerTime = std::uint32_t(std::max(0.f, cast.m_fTimeStamp))});
  skill->OnServerTriggerSkillFinished(cast.mCount - 1, cast.mMaxCount);
}

void VehicleBase::PlayFireEffect(const BattleSkillBase& Skill) {
  if (VehicleVisual* visual = GetVehicleVisual(); visual && Skill.WeaponOwner())
    visual->PlayFireEffect(*Skill.WeaponOwner());
  for (const auto& group : GetVehicleWeapons()) group->PlayFireEffect(Skill);
  OnFired();
  BattleEvents::Ins().fired(this);
}

std::unique_ptr<VehicleCollimation> VehicleBase::CreateVehicleCollimation() {
  return std::make_unique<VehicleCollimation>(*this);
}

void VehicleBase::OutlineVehicle(bool Outline) {
  if (VehicleVisual* visual = GetVehicleVisual()) visual->Materials().Outline(Outline);
  for (const auto& part : GetVehicleEquipments())
    if (part->EquipmentVisual()) part->EquipmentVisual()->Materials().Outline(Outline);
}
