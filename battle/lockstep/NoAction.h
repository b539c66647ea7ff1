#pragma once

#include "battle/lockstep/FrameAction.h"

// The empty action that each player sends for every lock-step turn. Once the server relays one, the turn is confirmed.
class NoAction final
    : public FrameAction<NoAction, PROTO_FRAME_SyncAction::CSNoAction, PROTO_FRAME_SyncAction::SCNoAction> {
public:
  static void Fields(auto&& field, auto& action, auto& data) { field(action.RuntimeAverage, data.runtimeAverage); }
  void ProcessAction(int) override {}
  FrameActionOwner* GetActionOwner() const override { return nullptr; }
};
