/*
 * Registers the DoubleRewardTips screen as a panel of the main screen.
 */
#include "activities/double/DoubleRewardTips.h"
#include "lobby/main/MainEntrances.h"

void DoubleRewardEntrance(MainEntrances& main) { main.Panel<DoubleRewardTips>("DoubleRewardTips"); }
