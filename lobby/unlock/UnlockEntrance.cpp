/*
 * Adds FunctionUnlockPromptUILogic to the main screen as panel "UnlockInfo".
 */
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockPromptUILogic.h"

void UnlockEntrance(MainEntrances& main) { main.Panel<FunctionUnlockPromptUILogic>("UnlockInfo"); }
