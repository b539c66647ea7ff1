#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "engine/math/types.h"

#include <functional>

namespace engine {
struct Touch;
}

// What the player asks of their vehicle. The driving controls write it, the vehicle reads it each frame.
struct Joystick : RunDatas<Joystick> {
  engine::Vec2 JoystickPosition;  // x turns to the right, y drives forward; zero or of length 1
  int RotateState = 0;            // requested turn: -1 left, 1 right; also set when the position has none
  float MoveSpeedFlagValue = 0;   // how much of the speed, 1 is all
  Callback<void(float)> write;    // asks the controls, also while they are hidden; with the seconds since the last time
  std::function<bool(const engine::Touch&)> drives;  // whether a finger is on them: then it doesn't turn the view

  static engine::Vec2 GetPosition() { return Ins().JoystickPosition; }
  static int GetMoveSpeedFlag();                   // the gear, 0 to 5
  static int GetCachedRotateOp();                  // 0 none, 1 left, 2 right
  static void ResetJoystick(bool bClearPosition);  // no finger is on a control any more

  // ---- Nothing in the game calls what follows.
  static int GetTouchID();  // the newest finger on a driving control; -1: none
};
