#pragma once

#include <cstdint>

// What players ask of the server about their tasks. Its answers come as messages (TaskMessages.cpp).
namespace DepotStageEvent {

void SendToServerTaskDailyGetReward(std::uint32_t taskStdID);  // each at most once a second
void SendToServerTaskDailyGetOneKey(std::uint32_t taskType);   // all that can be claimed
void SendToServerTaskDailyGetProgressReward(std::uint32_t box);
void SendToServerTaskAchGetReward(std::uint32_t taskStdID);
void SendToServerTaskAchGetData();

}  // namespace DepotStageEvent
