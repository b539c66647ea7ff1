#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/state/RunDatas.h"
#include "widgets/obtain/ObtainItemData.h"

#include <span>

// The player's items, from the lobby server.
std::span<const StageMessage> ItemPackMessages();

// For screens that show items.
struct ItemPackEvents : RunDatas<ItemPackEvents> {
  VoidFunctionCallback OnReceiveAddItem;
  VoidFunctionCallback OnReceiveUpdateItem;
  ObjectFunctionCallback OnReceiveDeleteItem;  // also after an update, with the stack
  // Asked before a screen shows new items. A function that returns false calls ShowObtainItemUILogic later.
  TBoolFunctionCallback<std::shared_ptr<ObtainItemData>> CheckIsCanShowObtainItemDialog;
};

void ShowObtainItemUILogic();  // opens the screen for the last batch, as the server requests it
