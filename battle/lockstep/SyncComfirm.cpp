#include "battle/lockstep/SyncComfirm.h"

void SyncComfirm::AddComfirm(int guid, int lockStepTurn) { m_mConfirmMap[lockStepTurn].insert(guid); }

void SyncComfirm::NextTurn(int turn) {
  // A turn's first word is also its confirmation, so no time lies between.
  if (m_mConfirmMap.erase(turn - 1)) m_nLastConfirmTimer = 1;
}
