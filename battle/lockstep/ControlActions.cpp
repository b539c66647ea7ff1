/*
 * Carries out two synchronized changes: an owner's control type, skipped when the owner or its
 * properties can't be found, and the frame length, which is left with the lock-step manager.
 */
#include "battle/lockstep/ControlActions.h"

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/ActorProperty.h"

void ChangeControlTypeAction::ProcessAction(int) {
  FrameLogicOwner* owner = LockStepManager::GetLogicOwner(m_iGuid);
  if (ActorProperty* properties = owner ? owner->GetActorProperty() : nullptr)
    properties->SetActorProperty(ActPropDef::ControlType, float(m_iControlType));
}

void SyncFrameLengthAction::ProcessAction(int) { LockStepManager::Instance().NewFrameLength = m_iNewFrameLength; }
