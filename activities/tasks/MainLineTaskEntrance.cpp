/*
 * Adds the MainLineTaskTips panel to the main screen's "MenuLine".
 */
#include "activities/tasks/MainLineTaskTips.h"
#include "lobby/main/MainEntrances.h"

void MainLineTaskEntrance(MainEntrances& main) { main.Panel<MainLineTaskTips>("MenuLine"); }
