#pragma once

#include "battle/lockstep/ControlEvent.h"
#include "core/state/RunDatas.h"

#include <vector>

class FrameActionOwner;
class FrameActorState;

// The driver's input.
enum class EMovementOpeation : std::int32_t {
  Movement_None,
  Movement_Forward,
  Movement_Half_Forward,
  Movement_Backward,
  Movement_Left,
  Movement_Right,
  Movement_ForwardLeft,
  Movement_ForwardRight,
  Movement_Half_ForwardLeft,
  Movement_Half_ForwardRight,
  Movement_BackwardLeft,
  Movement_BackwardRight
};
using enum EMovementOpeation;
enum class EShiftDirection : std::int32_t { ShiftDir_None, ShiftDir_Left, ShiftDir_Right };
using enum EShiftDirection;
// The gear: how far the stick is pushed, in fifths.
enum class EMoveSpeedFlag : std::int32_t {
  None = -1,
  MoveSpeed_0_0,
  MoveSpeed_0_2,
  MoveSpeed_0_4,
  MoveSpeed_0_6,
  MoveSpeed_0_8,
  MoveSpeed_1_0
};

// The state of the input as the orders that it begins, without gear: driving before turning.
std::vector<ControlEvent> OrdersOf(EMovementOpeation op);

// Turns changes of the driver's input into orders to the vehicle's movement.
class MoveProcessor : public RunDatas<MoveProcessor> {
public:
  static MoveProcessor& Instance() { return Ins(); }

  void ProcessMovementOperator(FrameActionOwner& owner, EMovementOpeation newOp, EMovementOpeation oldOp,
                               EShiftDirection newShiftOp, EShiftDirection oldShiftOp, EMoveSpeedFlag newGear,
                               EMoveSpeedFlag oldGear);
  // Puts the gear of a vehicle that drives forward right, unless `events` does so already.
  static void FitupGear(const std::vector<int>& events, FrameActionOwner& owner, EMoveSpeedFlag newGear);
  void StopMove(FrameActionOwner& owner);

  // The orders for a change of the input, in sending order: first the beginning and ending ones, then those for moving
  // sideways. `state`: the active orders; released input ends all of them.
  static std::vector<int> CacheControlEventFromOP(const FrameActorState* state, EMovementOpeation newOp,
                                                  EMovementOpeation oldOp, EShiftDirection newShiftOp,
                                                  EShiftDirection oldShiftOp, EMoveSpeedFlag newGear,
                                                  EMoveSpeedFlag oldGear);

private:
  void OnMoveProcessor(int evt, FrameActionOwner& owner);

  // The last order that was passed on, and its engine frame, to avoid duplicates.
  std::uint64_t m_iLastActionFrame = 0;
  int m_iLastEvtType = -1;
};
