/*
 * Applies casts, aimed targets and weapon switches to their vehicle, and does nothing when no
 * owner is returned for it. A cast is handed on whole, while the other two are stored as frame
 * parameters of the owner.
 */
#include "battle/actions/WeaponActions.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/FireRotLogic.h"

SkillCastAction::SkillCastAction(int ownerGuid, int skillID, engine::Vec3 targetPos, int targetID, float timeStamp,
                                 int count, int maxCount)
    : m_iSkillID(skillID),
      m_vTargetPos(targetPos),
      m_iTargetID(targetID),
      m_fTimeStamp(timeStamp),
      mCount(count),
      mMaxCount(maxCount) {
  m_iGuid = ownerGuid;
  MaskPredict(0);
}

void SkillCastAction::ProcessAction(int) {
  if (FrameActionOwner* owner = AcceptingOwner()) owner->OnSkillCast(*this);
}

void SyncAimTargetAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  if (!owner) return;
  owner->SetFrameLogicOwnerParamI(FrameParam::AimTarget, m_iTargetID);
  if (owner->IsLogicOwnerLocal()) return;
  // One FireRotLogic serves the owner: a later target gives the running one a new order instead of
  // adding a second that would turn the same turret.
  auto* turning = FrameLogicManager::Instance().GetOwnerFrameLogicByType<FireRotLogic>(*owner);
  if (!turning) turning = &FrameLogic::CreateFrameLogic<FireRotLogic>(*owner, GameTurn);
  turning->ApplyOrder(0, GameTurn, LockStepManager::Instance().GameTurn(), false);
}

void ActiveWeaponChangedAction::ProcessAction(int) {
  FrameLogicOwner* owner = LockStepManager::GetLogicOwner(m_iGuid);
  // With bNotLocal cleared, the vehicle's own client applies the switch as well.
  if (!owner || (bNotLocal && owner->IsLogicOwnerLocal())) return;
  owner->SetFrameLogicOwnerParamI(FrameParam::ActiveWeaponChanged, m_eWeaponType);
}
