#pragma once

#include <map>
#include <set>

// Which players have confirmed which lock-step turn. One confirmation is enough: the server relays an empty action only
// when the turn may run.
class SyncComfirm {
public:
  void AddComfirm(int guid, int lockStepTurn);
  bool ReadyForNextTurn(int turn) const { return turn == 0 || m_mConfirmMap.contains(turn); }
  void NextTurn(int turn);  // `turn` has begun: forgets the one before
  // Ms between a turn's first message and its confirmation, at least 1.
  int GetLastTimer() const { return m_nLastConfirmTimer; }

private:
  std::map<int, std::set<int>> m_mConfirmMap;  // turn → guids
  int m_nLastConfirmTimer = 0;
};
