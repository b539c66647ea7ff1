#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/state/RunDatas.h"

#include <span>

// What the lobby server says of the player's items.
std::span<const StageMessage> ItemPackMessages();

// For screens that show them.
struct ItemPackEvents : RunDatas<ItemPackEvents> {
  VoidFunctionCallback OnReceiveAddItem;
  VoidFunctionCallback OnReceiveUpdateItem;
  ObjectFunctionCallback OnReceiveDeleteItem;  // also after an update, with the stack
};
