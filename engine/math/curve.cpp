/*
 * Evaluates a cubic Hermite curve through sorted key frames and turns the keys into a flat list of
 * floats and back.
 */
#include "engine/math/curve.h"

#include <algorithm>

namespace engine {

float Curve::At(float time) const {
  // The first key later than `time`, so `span` is above 0 even where two keys share a time.
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.empty() ? 0 : keys.front().value;
  if (next == keys.end()) return keys.back().value;
  const Key &a = *(next - 1), &b = *next;
  const float span = b.time - a.time, t = (time - a.time) / span, rest = 1 - t;
  // Halfway from 0 to 10 with zero slopes: 0.25 · 2 · 10 = 5.
  return rest * rest * ((1 + 2 * t) * a.value + t * span * a.slopeOut) +
         t * t * ((1 + 2 * rest) * b.value - rest * span * b.slopeIn);
}

std::vector<float> Curve::Numbers() const {
  std::vector<float> numbers;
  for (const Key& key : keys) numbers.insert(numbers.end(), {key.time, key.value, key.slopeIn, key.slopeOut});
  return numbers;
}

Curve Curve::FromNumbers(const std::vector<float>& numbers) {
  Curve curve;
  // An incomplete group at the end is dropped.
  for (std::size_t i = 0; i + 4 <= numbers.size(); i += 4)
    curve.keys.push_back({numbers[i], numbers[i + 1], numbers[i + 2], numbers[i + 3]});
  return curve;
}

}  // namespace engine
