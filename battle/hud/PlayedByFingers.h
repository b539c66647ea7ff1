#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "engine/input.h"

// Whether the player uses touch controls, which need other places for the buttons, and pads to drive. The last input
// decides.
struct PlayedByFingers : RunDatas<PlayedByFingers> {
  static bool Now() { return engine::Module<engine::Input>().LastByFinger(); }
  Callback<void()> changed;  // the display over the battle has just been laid out again for that
};
