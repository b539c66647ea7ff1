/*
 * Evaluates the numbers and colours that particle systems vary over time or by chance, and
 * converts such numbers to and from flat lists of floats. The length of a list alone tells its
 * kind, so Numbers and FromNumbers must change together.
 */
#include "engine/particles/value.h"

#include "engine/math/trig.h"

#include <algorithm>

namespace engine {

float ParticleValue::At(float time, float chance) const {
  switch (mode) {
    case Mode::Constant: return constant;
    case Mode::TwoConstants: return Lerp(constantMin, constant, chance);
    case Mode::Curve: return multiplier * curve.At(time);
    case Mode::TwoCurves: return multiplier * Lerp(curveMin.At(time), curve.At(time), chance);
  }
  return constant;
}

std::vector<float> ParticleValue::Numbers() const {
  if (mode == Mode::Constant) return {constant};
  if (mode == Mode::TwoConstants) return {constantMin, constant};
  std::vector<float> numbers{multiplier};
  const std::vector<float> keys = curve.Numbers(), more = curveMin.Numbers();
  if (mode == Mode::TwoCurves) numbers.push_back(float(curve.keys.size()));
  numbers.insert(numbers.end(), keys.begin(), keys.end());
  if (mode == Mode::TwoCurves) numbers.insert(numbers.end(), more.begin(), more.end());
  return numbers;
}

ParticleValue ParticleValue::FromNumbers(const std::vector<float>& numbers) {
  if (numbers.empty()) return {};
  if (numbers.size() == 1) return {numbers[0]};
  if (numbers.size() == 2) return {numbers[0], numbers[1]};
  ParticleValue value(numbers[0], Curve());
  // At four numbers a key, one curve gives 4n + 1 numbers and two give 4n + 2. Lists of one or two
  // numbers were already taken as constants.
  const bool two = numbers.size() % 4 == 2;
  const auto keys = numbers.begin() + (two ? 2 : 1);
  // With 3 and 2 keys there are 22 numbers, and the second curve starts at 2 + 3 * 4 = 14. The
  // clamp to 22 / 4 = 5 keeps a wrong count inside the list.
  const auto end = two ? keys + Clamp(TruncToInt(numbers[1]), 0, int(numbers.size() / 4)) * 4 : numbers.end();
  value.curve = Curve::FromNumbers({keys, end});
  if (two) {
    value.mode = Mode::TwoCurves;
    value.curveMin = Curve::FromNumbers({end, numbers.end()});
  }
  return value;
}

Color ColorAt(std::span<const ColorKey> keys, float time) {
  if (keys.empty()) return {};
  // Needs keys sorted by time. `next` is the first key later than `time`, so the divisor below is
  // above zero even if keys share a time. Between keys at 0.2 and 0.6, 0.3 gives a quarter of the
  // way.
  const auto next = std::ranges::upper_bound(keys, time, {}, &ColorKey::time);
  if (next == keys.begin()) return keys.front().color;
  if (next == keys.end()) return keys.back().color;
  const ColorKey &a = *(next - 1), &b = *next;
  return Lerp(a.color, b.color, (time - a.time) / (b.time - a.time));
}

}  // namespace engine
