#include "battle/lockstep/PredictingAction.h"

#include "base/Enum.h"

#include <algorithm>
#include <iterator>
#include <tuple>

void PredictingAction::ProcessDelayPredictingAction() {
  std::ranges::move(m_lrDelayPredictingActions, std::back_inserter(m_lrPredictingActions));
  m_lrDelayPredictingActions.clear();
}

void PredictingAction::Pick(int gameTurn) {
  const auto waits = [gameTurn](const Info& info) { return info.sab->GameTurn > gameTurn; };
  const auto firstDue = std::stable_partition(m_lrPredictingActions.begin(), m_lrPredictingActions.end(), waits);
  m_lrRunningBuffer.assign(std::move_iterator(firstDue), std::move_iterator(m_lrPredictingActions.end()));
  m_lrPredictingActions.erase(firstDue, m_lrPredictingActions.end());
  // Messages of different players arrive in a different order at each client; those of one player keep their order. So
  // sort by values that all clients know. The sender is known only to its own client, unless the action contains it.
  std::ranges::stable_sort(m_lrRunningBuffer, {}, [](const Info& info) {
    return std::tuple(info.sab->GameTurn, -Num(info.sab->GetProcessPriority()), info.sab->m_iGuid, info.sab->Command(),
                      info.sab->Sender());
  });
  std::ranges::reverse(m_lrRunningBuffer);
}

std::optional<PredictingAction::Info> PredictingAction::Next() {
  if (m_lrRunningBuffer.empty()) return {};
  std::optional<Info> next = std::move(m_lrRunningBuffer.back());
  m_lrRunningBuffer.pop_back();
  return next;
}
