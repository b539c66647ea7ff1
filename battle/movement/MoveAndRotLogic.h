#pragma once

#include "base/Bytes.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/lockstep/MovementActions.h"

#include <optional>

// Moves one vehicle by its orders.
class MoveAndRotLogic : public FrameLogic {
public:
  ControlEvent GetLogicType() const override { return ControlEvent::MoveAndRot; }
  void OnTick(int /*deltaTime*/) override {}

  // Which of the owner's values it moves. Its speeds are always those of ActPropDef.
  void SetConfig(FrameParam /*posParam*/ = FrameParam::Location, FrameParam /*rotParam*/ = FrameParam::Rot) {}
  void Stop() {}

  // Where the game frame leads, thousandths of a degree; and the channels, packed into bytes.
  engine::Vec3 CheckDestPos() const { return {}; }
  int CheckDestRot() const { return 0; }
  int GetOrderList() const { return 0; }
  int GetDirList() const { return 0; }
  int GetStatList() const { return 0; }

  // Corrections by others.
  void RecoverRunTimeStateByData(ByteView /*data*/, int /*curRunTime*/, int /*turnTime*/) {}
  void OnSyncCollide(const SyncCollisionAction& /*result*/, int /*curTurn*/) {}
  void OnSyncMoveState(const SyncMoveStateAction& /*report*/, int /*curTurn*/) {}

  std::optional<SyncMoveStateAction> GetSendMoveStateActionInfo() { return {}; }
};
