#pragma once

#include <vector>

namespace engine {

// A value over time, through key frames in order of time. Between two keys it follows a cubic with their slopes (value
// per second; 0 eases in and out). Before the first and after the last key it is constant.
struct Curve {
  struct Key {
    float time = 0, value = 0, slopeIn = 0, slopeOut = 0;
  };
  std::vector<Key> keys;

  float At(float time) const;  // 0 without keys
  float Length() const { return keys.empty() ? 0 : keys.back().time; }
  explicit operator bool() const { return !keys.empty(); }

  // As stored fields keep it: time, value and the two slopes of each key.
  std::vector<float> Numbers() const;
  static Curve FromNumbers(const std::vector<float>& numbers);
};

}  // namespace engine
