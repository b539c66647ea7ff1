/*
 * Draws repeatable numbers: SetSeed fills four words of state and each Get moves them on, so the
 * order of draws matters.
 */
#include "core/util/Random.h"

void Rand::SetSeed(std::int32_t seed) {
  // The added 1 avoids a state of zeros, which Get could never leave.
  const auto next = [](std::int32_t word) { return std::int32_t(std::uint32_t(word) * 1812433253u + 1); };
  state.x = seed;
  state.y = next(state.x);
  state.z = next(state.y);
  state.w = next(state.z);
}

std::int32_t Rand::Get() {
  // Right shifts copy the sign, unlike in the published xorshift generator; so the results have none.
  std::int32_t t = state.x ^ std::int32_t(std::uint32_t(state.x) << 11);
  t ^= t >> 8;
  state.x = state.y;
  state.y = state.z;
  state.z = state.w;
  return state.w ^= (state.w >> 19) ^ t;
}

namespace FRandom {

float RangedRandom(Rand& random, float min, float max) {
  const float t = random.GetFloat();
  return t * min + (1 - t) * max;
}

std::int32_t RangedRandom(Rand& random, std::int32_t min, std::int32_t max) {
  if (min == max) return min;
  // 64 bits hold any distance between the ends. Reversed ends work too: from 5 to 2 gives 5, 4 or
  // 3.
  const std::int64_t range = std::int64_t(max) - min;
  const std::int64_t part = random.Get() % (range < 0 ? -range : range);
  return std::int32_t(range < 0 ? min - part : min + part);
}

}  // namespace FRandom
