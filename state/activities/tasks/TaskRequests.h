#pragma once

#include <cstdint>

// Requests about tasks. The answers arrive as messages (TaskMessages.cpp).
namespace DepotStageEvent {

void SendToServerTaskDailyGetOneKey(std::uint32_t taskType);  // claims all finished tasks of this type
void SendToServerTaskDailyGetProgressReward(std::uint32_t box);
void SendToServerTaskAchGetData();

}  // namespace DepotStageEvent
