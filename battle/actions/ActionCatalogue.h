#pragma once

#include "battle/lockstep/SyncFrameActionBase.h"

#include <optional>

// A received action and its vehicle.
struct ReceivedAction {
  FrameActionPtr action;
  int guid = -1;  // of the player
  int turn = 0;   // the lock-step turn for which it was sent
};

// The action that a message of command type 153 carries, from a server or from a client. Nothing for other messages.
std::optional<ReceivedAction> ReadAction(const MessageObject& message);
