/*
 * Carries out the orders that set how a vehicle is controlled, where its turret points, how long a
 * game frame lasts, and those that pass a command to their owner. Each ProcessAction looks up its
 * target when it runs, and does nothing if the vehicle has gone by then.
 */
#include "battle/actions/ControlActions.h"

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"

void ChangeControlTypeAction::ProcessAction(int) {
  FrameLogicOwner* owner = LockStepManager::GetLogicOwner(m_iGuid);
  if (ActorProperty* properties = owner ? owner->GetActorProperty() : nullptr)
    properties->SetActorProperty(ActPropDef::ControlType, float(m_iControlType));
}

// Angles are kept as whole thousandths of a degree; ProcessAction turns them back into degrees.
FireRotAction::FireRotAction(int ownerGuid, float hRot, float yRot, float artilleryTargetDistance)
    : m_iHRot(GameUtil::GetCalcRot(hRot)),
      m_iYRot(GameUtil::GetCalcRot(yRot)),
      m_fArtilleryTargetDistance(artilleryTargetDistance) {
  m_iGuid = ownerGuid;
  MaskPredict(0);
}

void FireRotAction::ProcessAction(int) {
  FrameActionOwner* actor = AcceptingOwner();
  // The own turret may have moved on since this was sent, and would jump back.
  if (!actor || actor->IsActionOwnerLocal()) return;
  FrameLogicOwner* owner = actor->GetFrameLogicOwner();
  owner->SetFrameLogicOwnerParamF(FrameParam::HeadRotH, GameUtil::GetRealRot(m_iHRot));
  owner->SetFrameLogicOwnerParamF(FrameParam::HeadRotY, GameUtil::GetRealRot(m_iYRot));
  owner->SetFrameLogicOwnerParamF(FrameParam::ArtilleryTargetDistance, m_fArtilleryTargetDistance);
}

void SyncFrameLengthAction::ProcessAction(int) {
  // ms; shorter frames would take all computing time, longer ones would stop the game
  constexpr int kShortest = 10, kLongest = 1000;
  // Both limits are allowed; a length outside them is ignored, and the earlier one stays.
  if (m_iNewFrameLength >= kShortest && m_iNewFrameLength <= kLongest)
    LockStepManager::Instance().NewFrameLength = m_iNewFrameLength;
}

void ExtendAction::ProcessAction(int) {
  if (FrameActionOwner* owner = GetActionOwner()) owner->SetOwnerCommond(m_iCmd, m_abData);
}
