#pragma once

#include <cstdint>

// Requests about tasks. The answers arrive as messages (TaskMessages.cpp).
namespace DepotStageEvent {

void SendToServerTaskDailyGetProgressReward(std::uint32_t box);
void SendToServerTaskAchGetData();

// ---- The game itself doesn't use what follows; other systems may.
void SendToServerTaskDailyGetOneKey(std::uint32_t taskType);  // claims all finished tasks of this type

}  // namespace DepotStageEvent
