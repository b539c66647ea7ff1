/*
 * Runs a vehicle's graph once for each call, unless AI is switched off, no vehicle is set or the
 * battle isn't ready.
 */
#include "battle/ai/AIMainNode.h"

#include "battle/arena/GameArenaManager.h"

bool AIMainNode::UpdateOp() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!bRunAI || !IsEnabled() || !AIVehicleBase || !arena || !arena->IsGameReady()) return false;
  for (AIBegin* begin : GetTypeNodes<AIBegin>()) QueueOp(*begin);
  ExcuteActiveOps();
  return false;
}
