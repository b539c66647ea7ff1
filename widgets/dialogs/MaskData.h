#pragma once

#include "engine/node.h"

#include <string>

struct StdFunctionGuideStep;

// Darkens the screen around a hole and keeps touches off the rest. By default it only keeps them off, while a step is
// being prepared.
struct MaskData {
  const StdFunctionGuideStep* Step = nullptr;
  Ref<engine::Node> Target;   // the hole is around it
  int Alpha = 10;             // 0 … 255
  std::string EffectResName;  // particles at the hole
};
