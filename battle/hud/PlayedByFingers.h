#pragma once

#include "core/state/RunDatas.h"

// Who fights with his fingers needs other places for the buttons, and pads to drive. That is decided as he enters the
// battle, and a touch in its middle changes nothing.
struct PlayedByFingers : RunDatas<PlayedByFingers> {
  bool now = false;
  static bool Now() { return Ins().now; }
};
