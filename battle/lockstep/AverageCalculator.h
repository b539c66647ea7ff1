#pragma once

#include <map>

// The highest of what all players report each turn, smoothed: a higher value counts at once, a lower one by a tenth.
class AverageCalculator {
public:
  AverageCalculator(int playerNum = 0, int initValue = 0) : m_nPlayerCount(playerNum), m_nAverageValue(initValue) {}
  void Add(int playerID, int v, int turnID);  // counts once all players have given theirs
  void NextTurn(int turn) { m_rmAverEleMap.erase(turn - 3); }
  int GetMax() const { return m_nAverageValue; }
  void SyncSetAverageValue(int value) { m_nAverageValue = value; }

private:
  int m_nPlayerCount, m_nAverageValue;
  std::map<int, std::map<int, int>> m_rmAverEleMap;  // turn → player → value
};
