/*
 * Collects one value per player and turn, and works them into the average when the last player's
 * arrives.
 */
#include "battle/lockstep/AverageCalculator.h"

#include <algorithm>
#include <vector>

void AverageCalculator::Add(int playerID, int v, int turnID) {
  auto& given = m_rmAverEleMap[turnID];
  given.emplace(playerID, v);
  if (int(given.size()) != m_nPlayerCount) return;
  std::vector<int> values;
  for (const auto& [player, value] : given) values.push_back(value);
  std::ranges::sort(values);
  // Ascending order, so the highest counts last: from 100, reports of 50 and 80 give 95, then 93.
  for (const int value : values) m_nAverageValue = value > m_nAverageValue ? value : (value + m_nAverageValue * 9) / 10;
  m_rmAverEleMap.erase(turnID);
}
