/*
 * Turns orders to drive, turn or shift into lockstep actions and applies them when those are
 * processed. CheckAndSendMoveAndRotAction drops orders that would have no effect and leaves others
 * to a position correction; the rest are queued by ExcuteMoveAndRotAction. ProcessAction later
 * leads to ApplyOrderTo, which weighs the order against the last collision report, ends a push and
 * creates a movement if there is none.
 */
#include "battle/movement/MoveAndRotAction.h"

#include "battle/actions/MovementActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/BePushedLogic.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/ActorProperty.h"

using enum ControlEvent;

namespace {

int Now() { return LockStepManager::Instance().GameTurn(); }

MoveAndRotLogic* MovementOf(const FrameLogicOwner& owner) {
  return FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(owner);
}

struct LastAirStatePos : RunDatas<LastAirStatePos> {
  engine::Vec3 pos;
};

// A vehicle in the air ignores orders unless it is stuck on something, and even then it can't turn.
bool RefusesInAir(FrameLogicOwner& owner, ControlEvent real) {
  const ActorProperty* properties = owner.GetActorProperty();
  if (owner.GetFrameLogicOwnerParamI(FrameParam::AirState) != 1 ||
      owner.GetFrameLogicOwnerParamI(FrameParam::CanUseJump) != 1 || !properties ||
      properties->GetActorPropertyI(ActPropDef::VeticalSpeed) == 0)
    return false;
  const engine::Vec3 place = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  // The exchange also stores the place for the next check. A place that differs from the stored
  // one means that the vehicle is still moving, so the order is refused.
  if (place != std::exchange(LastAirStatePos::Ins().pos, place)) return true;
  return real == LeftBegin || real == RightBegin;
}

// For orders that end a movement: whether that movement is active. True for all other orders.
bool HasBegun(const MoveAndRotLogicParam& param, ControlEvent real) {
  const ControlEvent move = param.move.Real(), rot = param.rot.Real(), shift = param.shift.Real();
  switch (real) {
    // ForwardEnd ends driving at half speed, too.
    case ForwardEnd: return move == ForwardBegin || move == HalfForwardBegin;
    case BackwardEnd: return move == BackwardBegin;
    case LeftEnd: return rot == LeftBegin;
    case RightEnd: return rot == RightBegin;
    case ShiftLeftEnd: return shift == ShiftLeftBegin;
    case ShiftRightEnd: return shift == ShiftRightBegin;
    default: return true;
  }
}

bool IsUseful(const FrameLogicOwner& owner, int orderEvt) {
  const ControlEvent real = GetRealEvent(orderEvt);
  const MoveAndRotLogic* moving = MovementOf(owner);
  // Without a movement there is nothing to end, so the ends of driving and turning are dropped;
  // the ends of shifting pass.
  if (!moving) return real != ForwardEnd && real != BackwardEnd && real != LeftEnd && real != RightEnd;
  const MoveAndRotLogicParam& param = moving->LogicParam();
  return orderEvt != param.move.next && orderEvt != param.rot.next && orderEvt != param.shift.next &&
         HasBegun(param, real);
}

// If the vehicle's position is corrected in this game frame, the order is sent with the correction. False if there is
// no correction.
bool JoinsCorrection(FrameLogicOwner& owner, int orderEvt) {
  const int now = Now();
  const SyncCollisionAction* last = owner.GetLastSyncCollisionAction();
  if (!(last && last->GameTurn >= now) && owner.GetLastSyncLocationGameTurn() < now) return false;
  if (last && last->GameTurn == now) SyncCollisionAction::MergeIntoLast(owner, orderEvt);
  return true;
}

}  // namespace

MoveAndRotAction::MoveAndRotAction(int ctrlGuid, int order) : m_eOrder(order) {
  m_iGuid = ctrlGuid;
  MaskPredict(0);
}

// True if the order was queued as an action of its own. An order that was merged into a correction
// gives false as well, so false doesn't mean that it was lost.
bool MoveAndRotAction::CheckAndSendMoveAndRotAction(FrameLogicOwner& owner, int orderEvt) {
  if (LockStepManager::Instance().IsLockstepTurnStacked() || owner.IsWaitingForCollisionInfo()) return false;
  if (RefusesInAir(owner, GetRealEvent(orderEvt)) || !IsUseful(owner, orderEvt)) return false;
  if (owner.IsLogicOwnerLocal() && JoinsCorrection(owner, orderEvt)) return false;
  ExcuteMoveAndRotAction(owner, orderEvt);
  return true;
}

void MoveAndRotAction::ExcuteMoveAndRotAction(FrameLogicOwner& owner, int order) {
  MoveAndRotAction action(owner.GetLogicOwnerGUID(), order);
  // Reads the game frame before the action is moved into the queue.
  owner.SetFrameLogicOwnerParamI(FrameParam::LastActionGameTurn, action.GameTurn);
  LockStepManager::Instance().AddAction(std::move(action));
}

namespace {

// Applies an order of game frame `gameTurn` to its vehicle. `interrupt`: replays later orders, too.
void ApplyOrderTo(FrameLogicOwner& owner, int order, int gameTurn, bool interrupt) {
  LockStepManager& engine = LockStepManager::Instance();
  MoveAndRotLogic* moving = MovementOf(owner);
  if (owner.IsDrivenHere()) {
    const SyncCollisionAction* last = owner.GetLastSyncCollisionAction();
    // An order that isn't later than the last collision report is combined with it into a new
    // report. If a movement is running, that is enough; otherwise one is created below.
    if (last && last->GameTurn >= gameTurn) {
      if (auto report = SyncCollisionAction::InitWithCurrentMoveAndLastCollideData(*last, order)) {
        owner.SetLastSyncCollisionAction(*report);
        engine.AddAction(std::move(*report));
      }
      if (moving) return;
    }
  } else if (moving && owner.GetLastSyncCollideGameTurn() >= gameTurn) {
    return;  // the collision's report already contains the order
  }
  if (MoveSettings::Ins().s_bUsePush)
    if (auto* pushed = FrameLogicManager::Instance().GetOwnerFrameLogicByType<BePushedLogic>(owner)) {
      // The push ends before a movement is created, so the two don't both move the vehicle.
      pushed->Stop();
      pushed->FinishLogic();
    }
  // The order may belong to an earlier game frame than the current one, so the movement starts in
  // the order's frame and ApplyOrder receives both.
  if (!moving) moving = &FrameLogic::CreateFrameLogic<MoveAndRotLogic>(owner, gameTurn);
  moving->SetConfig();
  moving->ApplyOrder(order, gameTurn, Now(), interrupt);
}

}  // namespace

void MoveAndRotAction::ProcessAction(int) {
  if (FrameLogicOwner* owner = AcceptingLogicOwner()) ApplyOrderTo(*owner, m_eOrder, GameTurn, false);
}

void DelayMoveAndRotAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  // For a vehicle that isn't local, a delayed order changes a running movement but doesn't start
  // one.
  if (owner && (owner->IsLogicOwnerLocal() || MovementOf(*owner))) ApplyOrderTo(*owner, m_eOrder, GameTurn, true);
}
