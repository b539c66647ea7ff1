#pragma once

#include "core/event/MessageObject.h"
#include "engine/math/types.h"

#include <cstdint>
#include <memory>
#include <span>

class FrameLogicOwner;
class SkillCastAction;
class SyncFrameActionBase;

// The vehicle as receiver of actions.
class FrameActionOwner {
public:
  virtual ~FrameActionOwner();
  virtual int GetActionOwnerGUID() const = 0;
  virtual FrameLogicOwner* GetFrameLogicOwner() = 0;
  virtual bool CanProcessAction(const SyncFrameActionBase& /*sab*/) { return true; }
  virtual bool IsActionOwnerLocal() const { return false; }
  virtual bool GetControlEventPermit(int /*evt*/) { return true; }
  virtual void OnSkillCast(const SkillCastAction& /*cast*/) {}  // in the game frame of the cast, on every client
  // A message of the battle logic that came inside an action.
  virtual void SetOwnerCommond(int /*cmd*/, std::span<const std::uint8_t> /*data*/) {}
};

// Of actions for the same game frame, the higher number runs first.
enum class ActionProcessPriority : std::int32_t {
  Normal = 0,
  SyncCollide = 1,
  Snapshot = 3,
  SyncLocation = 10,
  FocusChange = 20,
};

// One decision of a player, or one correction, that every client applies in the same game frame. Actions are values:
// make one whole and hand it to LockStepManager::AddAction. Derive from FrameAction (FrameAction.h), which writes and
// reads the protocol records.
class SyncFrameActionBase {
public:
  virtual ~SyncFrameActionBase() = default;

  int m_iGuid = -1;                            // of the vehicle that it concerns
  int GameTurn = 0;                            // the game frame in which it runs; 0: together with its lock-step turn
  int NetworkAverage = 0, RuntimeAverage = 0;  // ms, stamped when it is sent

  static constexpr int PredectConstTurnCount = 1;
  void MaskPredict(int gameTurnLater);  // 0 stamps the next game frame, -1 the running one

  // `delayTime`: -1 when it runs with its turn, else how many ms it is late.
  virtual void ProcessAction(int delayTime) = 0;
  virtual int GetActionType() const { return -1; }
  // An owner has one action of a lock value in flight; negative: any number.
  virtual int GetActionLockValue() const { return GetActionType(); }
  virtual int Sender() const { return 0; }  // when several players may act on one vehicle in one game frame
  virtual ActionProcessPriority GetProcessPriority() const { return ActionProcessPriority::Normal; }
  virtual FrameActionOwner* GetActionOwner() const;  // null if the vehicle no longer exists
  FrameActionOwner* AcceptingOwner() const;          // null also if the vehicle refuses this action now
  FrameLogicOwner* AcceptingLogicOwner() const;

  // The message for the other clients, for this lock-step turn. Without command type, nothing is sent.
  virtual MessageObject GetSerializeData(int /*targetTurnID*/) const { return {}; }
  // The server's command for it, which identifies the class on all clients.
  virtual int Command() const { return 0; }
};

using FrameActionPtr = std::shared_ptr<SyncFrameActionBase>;
