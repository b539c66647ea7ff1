// VehicleBase: its skills, and the effects of a shot on the vehicle itself.
#include "battle/arena/BattleEvents.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/WeaponActions.h"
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
  const float params[] = {float(cast.m_iTargetID), cast.m_vTargetPos.x, cast.m_vTargetPos.y, cast.m_vTargetPos.z};
  skill->OnServerTriggerSkill({.Params = std::span(params).subspan(cast.m_iTargetID >= kNoTarget ? 0 : 1),
                               .preTurn = cast.GameTurn,
                               .curTurn = LockStepManager::Instance().GameTurn(),
                               .TriggerTime = std::uint32_t(std::max(0.f, cast.m_fTimeStamp))});
  skill->OnServerTriggerSkillFinished(cast.mCount - 1, cast.mMaxCount);
}

void VehicleBase::PlayFireEffect(const BattleSkillBase& Skill) {
  if (VehicleVisual* visual = GetVehicleVisual(); visual && Skill.WeaponOwner())
    visual->PlayFireEffect(*Skill.WeaponOwner());
  for (const auto& group : GetVehicleWeapons()) group->PlayFireEffect(Skill);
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
