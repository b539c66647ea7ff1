#pragma once

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"

#include <algorithm>
#include <utility>

// Waiting times between attempts of a failing request, which increase.
struct Pause {
  double seconds = 0.5;
  double Next() { return std::exchange(seconds, std::min(2 * seconds, 8.0)); }
};

// Runs it then, unless the scene has changed.
inline void Later(double seconds, const VoidFunctionCallback& step) {
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>())
    timers->RegisteTime(seconds, step);
  else
    step();
}
