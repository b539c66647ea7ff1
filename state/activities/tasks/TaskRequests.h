#pragma once

#include <cstdint>

// Requests about tasks. The answers arrive as messages (TaskMessages.cpp).
namespace DepotStageEvent {

void SendToServerTaskDailyGetReward(std::uint32_t taskStdID);  // each at most once a second
void SendToServerTaskDailyGetOneKey(std::uint32_t taskType);   // claims all finished tasks of this type
void SendToServerTaskDailyGetProgressReward(std::uint32_t box);
void SendToServerTaskAchGetReward(std::uint32_t taskStdID);
void SendToServerTaskAchGetData();

}  // namespace DepotStageEvent
