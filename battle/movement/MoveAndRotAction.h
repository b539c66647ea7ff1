#pragma once

#include "battle/lockstep/FrameAction.h"
#include "battle/movement/Orders.h"

class FrameLogicOwner;

// One order to a vehicle's movement, on its way to all clients.
class MoveAndRotAction final : public FrameAction<MoveAndRotAction, PROTO_FRAME_SyncAction::CSMoveAndRotAction,
                                                  PROTO_FRAME_SyncAction::SCMoveAndRotAction> {
public:
  MoveAndRotAction() = default;
  MoveAndRotAction(int ctrlGuid, int order);
  int m_eOrder = 0;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_eOrder, data.order); }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::MoveAndRot); }
  int GetActionLockValue() const override { return m_eOrder + GetActionType(); }

  // Sends an order, unless it is useless: it is active already, ends one that hasn't begun, or the vehicle flies. True
  // if it was sent.
  static bool CheckAndSendMoveAndRotAction(FrameLogicOwner& owner, int orderEvt);
  static bool CheckAndSendMoveAndRotAction(FrameLogicOwner& owner, ControlEvent order) {
    return CheckAndSendMoveAndRotAction(owner, Num(order));
  }
  static void ExcuteMoveAndRotAction(FrameLogicOwner& owner, int order);  // without these checks
};

// An order that the server holds back: it runs in the game frame given, if the vehicle still drives then, and orders
// that came since run again after it.
class DelayMoveAndRotAction final
    : public FrameAction<DelayMoveAndRotAction, PROTO_FRAME_SyncAction::CSDelayMoveAndRotAction,
                         PROTO_FRAME_SyncAction::SCDelayMoveAndRotAction> {
public:
  int m_eOrder = 0;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_eOrder, data.order); }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::MoveAndRot); }
  int GetActionLockValue() const override { return m_eOrder + GetActionType() + 64; }
};
