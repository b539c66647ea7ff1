#pragma once

#include <chrono>

// In seconds. These programs step the game's clock (base/Clock.h), and end after a time that a person waits.
inline double RealTime() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
