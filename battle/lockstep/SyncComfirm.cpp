#include "battle/lockstep/SyncComfirm.h"

void SyncComfirm::AddComfirm(int guid, int lockStepTurn) { m_mConfirmMap[lockStepTurn].insert(guid); }

void SyncComfirm::NextTurn(int turn) {
  // The first message of a turn also confirms it, so no time passes between them.
  if (m_mConfirmMap.erase(turn - 1)) m_nLastConfirmTimer = 1;
}
