#pragma once

#include "battle/lockstep/ControlEvent.h"
#include "battle/vehicle/ActorProperty.h"

class FrameLogicOwner;

// The properties of a vehicle by which one of its motions speeds up and slows down. Speeds are thousandths of a unit,
// or of a degree, a second.
struct AccelerateParam {
  ActPropDef CurSpeed, MaxSpeed, Accelerate, Desc;

  int GetCurSpeed(const ActorProperty& ap) const { return ap.GetActorPropertyI(CurSpeed); }
  int GetMaxSpeed(const ActorProperty& ap, int gear) const;  // gear 0 allows none, -1 all

  // Accelerates or brakes for this many ms, up to the limit of the gear. A speed above its limit decreases like a
  // braked one.
  void DoAccelerate(FrameLogicOwner& owner, ControlEvent realOrder, int deltaTime, bool bAcc, int gear) const;
};

namespace MoveAndRotConfig {
using enum ActPropDef;
inline constexpr AccelerateParam MoveConfig{CurMoveSpeed, MaxMoveSpeed, MoveAccelerate, MoveDesc},
    HalfMoveConfig{CurMoveSpeed, HalfMaxMoveSpeed, MoveAccelerate, MoveDesc},
    BackConfig{CurMoveSpeed, MaxMoveBackSpeed, MoveAccelerate, MoveDesc},
    RotConfig{CurRotSpeed, MaxRotSpeed, RotAccelerate, RotDesc},
    ShiftConfig{CurShiftSpeed, MaxShiftSpeed, ShiftAccelerate, ShiftDesc},
    // Turning brakes.
    MoveOnRotAP{CurMoveSpeed, MaxMoveSpeed, MoveAccelerate, MoveOnRotDesc},
    MoveOnRotAPManual{CurMoveSpeed, MaxMoveSpeed, MoveAccelerate, MoveOnRotDescManual};
}  // namespace MoveAndRotConfig

// Whether the owner drives straight after the vehicle that it hunts, which makes it faster.
bool IsChasingStraight(FrameLogicOwner& owner, ControlEvent realOrder);
