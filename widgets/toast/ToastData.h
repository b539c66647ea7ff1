#pragma once

#include "engine/math/types.h"

#include <string>

// A short message that vanishes by itself.
struct ToastData {
  std::string mDesc = {};
  engine::Color mColor = {};
  float mTime = 0.75f;  // seconds in which it rises and fades
};
