#pragma once

#include "engine/math/types.h"

#include <bit>
#include <cstdint>

// A hash of all added values, bit by bit: two runs with the same digest computed the same.
class Digest {
public:
  void Add(std::uint32_t value) {
    for (int i = 0; i < 4; ++i, value >>= 8) state_ = (state_ ^ (value & 0xFF)) * 0x100000001B3;
  }
  void Add(float value) { Add(std::bit_cast<std::uint32_t>(value)); }
  void Add(engine::Vec3 v) {
    Add(v.x);
    Add(v.y);
    Add(v.z);
  }
  void Add(engine::Quat q) {
    Add(q.x);
    Add(q.y);
    Add(q.z);
    Add(q.w);
  }
  std::uint64_t Value() const { return state_; }

private:
  std::uint64_t state_ = 0xCBF29CE484222325;
};
