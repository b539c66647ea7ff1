/*
 * Hands out a copy of a turn's actions, empty for an unknown turn; the entry itself stays until
 * NextTurn drops it.
 */
#include "battle/lockstep/PendingAction.h"

std::vector<FrameActionPtr> PendingAction::GetActions(int turn) const {
  const auto found = m_mPendingActionMap.find(turn);
  return found == m_mPendingActionMap.end() ? std::vector<FrameActionPtr>() : found->second;
}
