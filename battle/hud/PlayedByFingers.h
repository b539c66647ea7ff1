#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "engine/input.h"

// Who fights with his fingers needs other places for the buttons, and pads to drive. What he pressed last decides.
struct PlayedByFingers : RunDatas<PlayedByFingers> {
  static bool Now() { return engine::Module<engine::Input>().LastByFinger(); }
  Callback<void()> changed;  // the display over the battle has just been laid out anew for that
};
