#pragma once

#include "core/state/RunDatas.h"
#include "core/util/Random.h"

// Random numbers for what is only seen and heard. What battles compute with has its own: LockStepSettings::random.
struct EffectRandom : RunDatas<EffectRandom> {
  Rand random{1};
  static float Between(float min, float max) { return FRandom::RangedRandom(Ins().random, min, max); }
};
