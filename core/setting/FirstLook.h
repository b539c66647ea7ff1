#pragma once

#include "core/setting/GamePrefs.h"

#include <string_view>

// Whether the player sees this for the first time on this device, or for the first time in this state. What is new to
// them lights up once.
//
//   if (FirstLook(Format("AdvencepartAttri_{0}_{1}", part, slot))) UIHelper::PlayParticleFor(light, 1.5);
inline bool FirstLook(std::string_view key, int state = 1) {
  if (GamePrefs::GetIntValue(key) == state) return false;
  GamePrefs::SetIntValue(key, state);
  return true;
}
