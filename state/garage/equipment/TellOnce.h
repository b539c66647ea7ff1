#pragma once

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"

// Tells screens in the next frame, once for all messages with this command: players may break down hundreds of weapons
// together, and each refresh lists the rest.
inline void TellOnce(int command, VoidFunctionCallback& event) {
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>())
    timers->RegisteTime(command, 0, [&event] { event(); });
}
