#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"
#include "battle/lockstep/ControlEvent.h"
#include "battle/lockstep/FrameAction.h"

// How the player drives: 1 automatic, 0 by hand.
class ChangeControlTypeAction final
    : public FrameAction<ChangeControlTypeAction, PROTO_FRAME_SyncAction::CSChangeControlTypeAction,
                         PROTO_FRAME_SyncAction::SCChangeControlTypeAction> {
public:
  ChangeControlTypeAction() = default;
  ChangeControlTypeAction(int ownerGuid, int controlType) : m_iControlType(controlType) { m_iGuid = ownerGuid; }
  int m_iControlType = -1;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_iControlType, data.controlType); }
  void ProcessAction(int delayTime) override;
};

// Where a turret and its gun point. The own one is driven directly.
class FireRotAction final : public FrameAction<FireRotAction, PROTO_FRAME_SyncAction::CSFireRotAction,
                                               PROTO_FRAME_SyncAction::SCFireRotAction> {
public:
  FireRotAction() = default;
  FireRotAction(int ownerGuid, float hRot, float yRot, float artilleryTargetDistance);  // degrees
  int m_iHRot = 0, m_iYRot = 0;                                                         // thousandths of a degree
  float m_fArtilleryTargetDistance = 0;
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_iHRot, data.hrot);
    field(action.m_iYRot, data.yrot);
    field(action.m_fArtilleryTargetDistance, data.artillerytargetdistance);
  }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::HeadRot); }
  int GetActionLockValue() const override { return -1; }
};

// The player's program went to the background (0) or came back (1). Only the server acts on it.
class FocusChangeAction final : public FrameAction<FocusChangeAction, PROTO_FRAME_SyncAction::CSFocusChangeAction> {
public:
  FocusChangeAction() = default;
  FocusChangeAction(int ownerGuid, bool focus) : m_iFocusState(focus) {
    m_iGuid = ownerGuid;
    MaskPredict(0);
  }
  int m_iFocusState = -1;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_iFocusState, data.focuseState); }
  void ProcessAction(int) override {}
  ActionProcessPriority GetProcessPriority() const override { return ActionProcessPriority::FocusChange; }
};

// The server sets another length of game frames; it holds from the next lock-step turn on.
class SyncFrameLengthAction final
    : public FrameAction<SyncFrameLengthAction, void, PROTO_FRAME_SyncAction::SCSyncFrameLengthAction> {
public:
  int m_iNewFrameLength = 0;  // ms
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_iNewFrameLength, data.framelength); }
  void ProcessAction(int delayTime) override;
  FrameActionOwner* GetActionOwner() const override { return nullptr; }
};

// A message of the battle logic (type 152) that takes effect in the same game frame everywhere.
class ExtendAction final : public SyncFrameActionBase {
public:
  using ClientRecord = void;
  using ServerRecord = PROTO_FRAME_SyncAction::SCSyncExtendAction;
  int m_iCmd = -1;
  Bytes m_abData;  // the body of its record
  bool InitFromData(const ServerRecord& record) {
    m_iGuid = record.baseinfo->player_guid;
    GameTurn = record.predictGameTurn;
    m_iCmd = record.cmd;
    m_abData = record.data;
    return true;
  }
  void ProcessAction(int delayTime) override;
  int Command() const override { return ServerRecord::kRecord.cmd; }
};
