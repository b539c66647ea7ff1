#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/state/RunDatas.h"
#include "state/garage/items/ObtainItemData.h"

#include <span>

// The player's items, from the lobby server.
std::span<const StageMessage> ItemPackMessages();

// For screens that show items.
struct ItemPackEvents : RunDatas<ItemPackEvents> {
  VoidFunctionCallback OnReceiveAddItem;
  VoidFunctionCallback OnReceiveUpdateItem;
  ObjectFunctionCallback OnReceiveDeleteItem;  // also after an update, with the stack
  VoidFunctionCallback changed;                // after each of these
  Callback<void(const PROTO_ITEMPACK::TSM_ITEMPACK_USE&)> OnUsed;
  // Asked before a screen shows new items. A function that returns false calls ObtainEvents::showBatch later.
  TBoolFunctionCallback<std::shared_ptr<ObtainItemData>> CheckIsCanShowObtainItemDialog;
};
