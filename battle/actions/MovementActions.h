#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"
#include "battle/lockstep/ControlEvent.h"
#include "battle/lockstep/FrameAction.h"

#include <optional>

class FrameLogicOwner;

// Actions that correct the positions of vehicles. Positions are in the world; angles are thousandths of a degree unless
// they say degrees; speeds are those of ActorProperty. The orders for driving are in battle/movement.

// A vehicle belongs here.
class SyncLocationFrameAction final
    : public FrameAction<SyncLocationFrameAction, PROTO_FRAME_SyncAction::CSSyncLocationAction,
                         PROTO_FRAME_SyncAction::SCSyncLOcationAction> {
public:
  enum class SyncLocationSource : std::int32_t {
    MoveAndRot = 14,    // the sender's vehicle came to rest
    ChangeFocus = 999,  // the server, for a player whose game is paused
    ServerForceStop = 2000,
    CollidePush = 3000,  // moved by a push
    CollidePushEnd = 3001,
  };
  SyncLocationFrameAction() = default;
  SyncLocationFrameAction(int ctrlGuid, engine::Vec3 p, SyncLocationSource source, float rot, bool notLocal);

  engine::Vec3 m_vPos;
  float m_fSyncRot = 0;  // degrees; below 0: unchanged
  bool bNotLocal = true;
  SyncLocationSource m_iSource{};
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_vPos, data.pos);
    field(action.m_fSyncRot, data.rot);
    field(action.bNotLocal, data.notlocal);
    field(action.m_iSource, data.source);
  }
  void ProcessAction(int delayTime) override;
  ActionProcessPriority GetProcessPriority() const override { return ActionProcessPriority::SyncLocation; }
};

// What a collision did to a vehicle, as the client that computes its collisions found it.
class SyncCollisionAction final : public FrameAction<SyncCollisionAction, PROTO_FRAME_SyncAction::CSCollideSyncAction,
                                                     PROTO_FRAME_SyncAction::SCCollideSyncAction> {
public:
  // What was hit: the other vehicle's guid, -(guid) - 251 when it was only grazed, or one of these.
  enum CollideType {
    BLOCK_SCENE = -1,
    NONE = -2,
    FRICTION_SCESNE = -250,
    TERRAIN_PHY = -500,
    PUSH_IMPLUSE_END = -600,
  };
  engine::Vec3 m_vSyncPos;
  int m_iRot = 0;
  float m_fMoveSpeed = 0, m_fRotSpeed = 0, m_fShiftSpeed = 0;
  bool m_bForce = false;  // also for the vehicle's own client
  bool m_bLastCollision = false;
  int m_iColliderID = NONE;
  engine::Vec3 m_vHitNormal;
  int m_iCurOrderList = 0, m_iCurDirList = 0, m_iCurStatList = 0;  // of its movement
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_vSyncPos, data.syncPos);
    field(action.m_iRot, data.syncRot);
    field(action.m_fMoveSpeed, data.moveSpeed);
    field(action.m_fRotSpeed, data.rotSpeed);
    field(action.m_fShiftSpeed, data.shiftSpeed);
    field(action.m_bForce, data.isforce);
    field(action.m_bLastCollision, data.isLastCollision);
    field(action.m_iColliderID, data.colliderID);
    field(action.m_vHitNormal, data.hitNormal);
    field(action.m_iCurOrderList, data.curOrderList);
    field(action.m_iCurDirList, data.curDirList);
    field(action.m_iCurStatList, data.curStatList);
  }

  // The last collision of a vehicle, updated with its current movement and one more order. Nothing if the vehicle
  // doesn't move.
  static std::optional<SyncCollisionAction> InitWithCurrentMoveAndLastCollideData(const SyncCollisionAction& other,
                                                                                  int mergeOrder);
  void MergeOrder(int orderEvt);  // the vehicle takes the order at once
  // An order in the same game frame as the vehicle's last collision joins that one, and is sent with it.
  static void MergeIntoLast(FrameLogicOwner& owner, int orderEvt);
  void ProcessAction(int delayTime) override;
  ActionProcessPriority GetProcessPriority() const override {
    return m_bLastCollision ? ActionProcessPriority::SyncCollide : ActionProcessPriority(2);
  }
};

// How a vehicle moves, for clients that see it elsewhere.
class SyncMoveStateAction final : public FrameAction<SyncMoveStateAction, PROTO_FRAME_SyncAction::CSSyncMoveStateAction,
                                                     PROTO_FRAME_SyncAction::SCSyncMoveStateAction> {
public:
  static constexpr bool kUnstamped = true;
  int m_iSyncTurn = 0;  // the game frame of these values
  int m_iCurOrderList = 0, m_iCurDirList = 0, m_iCurStatList = 0;
  engine::Vec3 m_vPos;
  int m_iRot = 0;
  float m_fMoveSpeed = 0, m_fRotSpeed = 0, m_fShiftSpeed = 0;
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_iSyncTurn, data.predictGameTurn);
    field(action.m_iCurOrderList, data.curOrderList);
    field(action.m_iCurDirList, data.curDirList);
    field(action.m_iCurStatList, data.curStatList);
    field(action.m_vPos, data.curPos);
    field(action.m_iRot, data.curRot);
    field(action.m_fMoveSpeed, data.curMoveSpeed);
    field(action.m_fRotSpeed, data.curRotSpeed);
    field(action.m_fShiftSpeed, data.curShiftSpeed);
  }
  void ProcessAction(int delayTime) override;
};

// A vehicle is pushed. Its guid is that of the pushed one.
class SyncPushAction final : public FrameAction<SyncPushAction, PROTO_FRAME_SyncAction::CSSyncPushAction,
                                                PROTO_FRAME_SyncAction::SCSyncPushAction> {
public:
  SyncPushAction() = default;
  SyncPushAction(int ctrlGuid, int pushPower, int pusherID, int pushAngle, int rotPart);

  int m_iPushPower = 0;
  int m_iPusherID = -1;
  int m_iPushAngle = -1;  // whole degrees; -1: none
  int m_iRotPart = 0;     // thousandths, -600 … 600
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_iPushPower, data.pushpowner);
    field(action.m_iPusherID, data.pusherID);
    field(action.m_iPushAngle, data.pushAngle);
    field(action.m_iRotPart, data.rotpart);
  }
  void ProcessAction(int delayTime) override;
  int Sender() const override { return m_iPusherID; }
};

// The server lets a vehicle drive on from a place.
class DelayMoveAction final : public FrameAction<DelayMoveAction, void, PROTO_FRAME_SyncAction::SCDelayMoveAction> {
public:
  int m_eOrder = 0;
  engine::Vec3 m_vStartPos;
  float m_fStartRot = 0;                              // degrees
  Bytes m_abSnapShotData;                             // the state of its movement; a single byte: none
  int m_iCurTimeCounter = 0, m_iTurnTimeCounter = 0;  // ms; they belong to it
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_eOrder, data.order);
    field(action.m_vStartPos, data.startPos);
    field(action.m_fStartRot, data.startRot);
    field(action.m_abSnapShotData, data.snapshotData);
    field(action.m_iCurTimeCounter, data.curruntime);
    field(action.m_iTurnTimeCounter, data.frametime);
  }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Num(ControlEvent::MoveAndRot); }
  int GetActionLockValue() const override { return m_eOrder + GetActionType(); }
};

// The whole state of a vehicle's movement, as the server has it.
class SnapshotMoveAndRotAction final
    : public FrameAction<SnapshotMoveAndRotAction, void, PROTO_FRAME_SyncAction::SCSnapshotMoveAndRotAction> {
public:
  Bytes m_abSnapshotData;
  int m_iCurRunTime = 0, m_iFrameRunTime = 0;  // ms
  bool m_bIsControlAuto = true;
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_abSnapshotData, data.snapshotData);
    field(action.m_iCurRunTime, data.curruntime);
    field(action.m_iFrameRunTime, data.frametime);
    field(action.m_bIsControlAuto, data.iscontrolauto);
  }
  void ProcessAction(int delayTime) override;
  // It tells where the vehicle was when the game frame began; a collision, where it is at its end.
  ActionProcessPriority GetProcessPriority() const override { return ActionProcessPriority::Snapshot; }
};
