#pragma once

#include <cstdint>

// Requests about tasks. The answers arrive as messages (TaskMessages.cpp).
namespace DepotStageEvent {

void SendToServerTaskDailyGetProgressReward(std::uint32_t box);
void SendToServerTaskAchGetData();

}  // namespace DepotStageEvent
