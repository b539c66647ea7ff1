/*
 * Stamps an action with its game frame and looks up the vehicle that it concerns, asking anew on
 * each call whether that vehicle accepts it.
 */
#include "battle/lockstep/SyncFrameActionBase.h"

#include "battle/lockstep/LockStepManager.h"

void SyncFrameActionBase::MaskPredict(int gameTurnLater) {
  // In game frame 100, an argument of 0 gives 101 and -1 gives 100.
  GameTurn = LockStepManager::Instance().GameTurn() + gameTurnLater + PredectConstTurnCount;
}

FrameActionOwner* SyncFrameActionBase::GetActionOwner() const { return LockStepManager::GetActionOwner(m_iGuid); }

FrameActionOwner* SyncFrameActionBase::AcceptingOwner() const {
  FrameActionOwner* owner = GetActionOwner();
  return owner && owner->CanProcessAction(*this) ? owner : nullptr;
}
FrameLogicOwner* SyncFrameActionBase::AcceptingLogicOwner() const {
  FrameActionOwner* owner = AcceptingOwner();
  return owner ? owner->GetFrameLogicOwner() : nullptr;
}
