#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>

// The player's activities.
struct ActivityDateManager : LoginDatas<ActivityDateManager> {
  std::uint32_t CacheActivityID = 0;   // the one that the player clicked last
  std::uint32_t PickOnActivityID = 0;  // with which the activity centre opens the next time; 0: its first
};
