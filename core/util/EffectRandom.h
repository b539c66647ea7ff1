#pragma once

#include "core/state/RunDatas.h"
#include "core/util/Random.h"

// Random numbers for effects and sounds. Battle logic uses its own: LockStepSettings::random.
struct EffectRandom : RunDatas<EffectRandom> {
  Rand random{1};
  static float Between(float min, float max) { return FRandom::RangedRandom(Ins().random, min, max); }
};
