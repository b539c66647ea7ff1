#pragma once

#include "battle/lockstep/SyncFrameActionBase.h"

#include <optional>
#include <vector>

// Actions that wait for their game frame.
class PredictingAction {
public:
  struct Info {
    FrameActionPtr sab;
    int guid = -1;  // of the player who sent it
    int lockTurn = 0;
  };

  // While players are still loading, nothing that is stamped may run.
  void AddAction(Info info, bool allPlayersLoaded) {
    (allPlayersLoaded ? m_lrPredictingActions : m_lrDelayPredictingActions).push_back(std::move(info));
  }
  void ProcessDelayPredictingAction();  // now they have loaded
  // Picks those that are due. Next gives them in the order in which every client runs them: by stamp, priority,
  // vehicle, command and sender; empty at the end.
  void Pick(int gameTurn);
  std::optional<Info> Next();
  void RemoveIf(const auto& drops) {
    for (auto* list : {&m_lrPredictingActions, &m_lrDelayPredictingActions, &m_lrRunningBuffer})
      std::erase_if(*list, drops);
  }

private:
  std::vector<Info> m_lrPredictingActions, m_lrDelayPredictingActions;
  std::vector<Info> m_lrRunningBuffer;  // picked, the last one runs next
};
