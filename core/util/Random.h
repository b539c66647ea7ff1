#pragma once

#include <cstdint>

// A generator whose numbers are the same on every machine: all players see the same trees. Fast and simple; nothing for
// secrets.
struct RandState {
  std::int32_t x = 0, y = 0, z = 0, w = 0;
  friend bool operator==(const RandState&, const RandState&) = default;
};

class Rand {
public:
  explicit Rand(std::int32_t seed) { SetSeed(seed); }

  RandState state;  // save it to continue from here later
  void SetSeed(std::int32_t seed);

  std::int32_t Get();                                  // never negative
  float GetFloat() { return GetFloatFromInt(Get()); }  // 0 … 1, both included

  static float GetFloatFromInt(std::int32_t value) { return float(value & 0x7FFFFF) * 1.19209304e-7f; }

  // ---- Nothing in the game calls what follows.
  float GetSignedFloat() { return 2 * GetFloat() - 1; }
};

namespace FRandom {

// Both ends included.
float RangedRandom(Rand& random, float min, float max);
// From `min` up to but not including `max`. Equal ends draw no number.
std::int32_t RangedRandom(Rand& random, std::int32_t min, std::int32_t max);

}  // namespace FRandom
