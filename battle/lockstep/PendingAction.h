#pragma once

#include "battle/lockstep/SyncFrameActionBase.h"

#include <map>
#include <vector>

// Actions that run with their lock-step turn: when the next one begins.
class PendingAction {
public:
  void AddAction(FrameActionPtr action, int turn) { m_mPendingActionMap[turn].push_back(std::move(action)); }
  std::vector<FrameActionPtr> GetActions(int turn) const;  // as they came
  void NextTurn(int turn) { m_mPendingActionMap.erase(turn - 2); }
  void RemoveIf(const auto& drops) {
    for (auto& [turn, actions] : m_mPendingActionMap) std::erase_if(actions, drops);
  }

private:
  std::map<int, std::vector<FrameActionPtr>> m_mPendingActionMap;
};
