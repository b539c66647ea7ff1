#pragma once

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/movement/MoveStep.h"

class MoveAndRotLogic;
class VehicleBase;

// Which vehicle pushes when two touch, and the loss of speed. It depends on masses, speeds and positions.

// What happens between a moving vehicle and the one that it has run into.
Push_Type ArbitratePush(FrameLogicOwner& owner, VehicleBase& other);
// The same by places alone.
Push_Type CalcPushByPlace(VehicleBase& self, FrameLogicOwner& target, bool bOnlyVehicle);

struct PushAbility {
  bool can = false;
  int power = 0;           // momentum
  float speedLimit = 1;    // share of its speed that the pusher keeps
  bool powerPush = false;  // a hit at full speed: the other one is thrown
};
PushAbility CanPushOtherByProperty(FrameLogicOwner& owner, FrameLogicOwner& other);

// Shortens the pusher's way and slows it down; the push goes to all clients. False when it can't push after all.
bool PushOtherOwner(FrameLogicOwner& owner, FrameLogicOwner& other, const MoveAndRotLogic& moving, MoveStep& step,
                    ColSendInfo& report);
void LimitCollisionSpeed(FrameLogicOwner& owner, const MoveAndRotLogic& moving, ColSendInfo& report, float limit);

// The way that a vehicle faces when it drives: reversed while it backs.
engine::Vec3 DrivingDirection(FrameLogicOwner& owner);
// Where and how strongly a push at the hitter's place turns the owner: thousandths, positive to the right.
int GetPushRotPart(FrameLogicOwner& owner, FrameLogicOwner& hitter);
