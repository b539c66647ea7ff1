#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "engine/math/types.h"

// What the player asks of their vehicle. The driving controls write it, the vehicle reads it each frame.
struct Joystick : RunDatas<Joystick> {
  engine::Vec2 JoystickPosition;  // x turns to the right, y drives forward; zero or of length 1
  int RotateState = 0;            // requested turn: -1 left, 1 right; also set when the position has none
  float MoveSpeedFlagValue = 0;   // how much of the speed, 1 is all
  int JoystickTouchID = -1;       // finger on a driving control; -1 none, or a key
  Callback<void(float)> write;    // asks the controls, also while they are hidden; with the seconds since the last time

  static engine::Vec2 GetPosition() { return Ins().JoystickPosition; }
  static int GetTouchID() { return Ins().JoystickTouchID; }
  static int GetMoveSpeedFlag();                   // the gear, 0 to 5
  static int GetCachedRotateOp();                  // 0 none, 1 left, 2 right
  static void ResetJoystick(bool bClearPosition);  // no finger drives any more
};
