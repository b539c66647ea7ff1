#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace engine {

// How a tween runs from its start to its end. "Out" slows down towards the end, "In" speeds up at the start; "Back"
// goes a little too far, "Elastic" swings, "Bounce" falls and jumps.
enum class Ease : std::int32_t {
  Linear,
  EaseIn,
  EaseOut,
  EaseInOut,
  BounceIn,
  BounceOut,
  QuadEaseOut,
  QuadEaseIn,
  QuadEaseInOut,
  QuadEaseOutIn,
  ExpoEaseOut,
  ExpoEaseIn,
  ExpoEaseInOut,
  ExpoEaseOutIn,
  CubicEaseOut,
  CubicEaseIn,
  CubicEaseInOut,
  CubicEaseOutIn,
  QuartEaseOut,
  QuartEaseIn,
  QuartEaseInOut,
  QuartEaseOutIn,
  QuintEaseOut,
  QuintEaseIn,
  QuintEaseInOut,
  QuintEaseOutIn,
  CircEaseOut,
  CircEaseIn,
  CircEaseInOut,
  CircEaseOutIn,
  SineEaseOut,
  SineEaseIn,
  SineEaseInOut,
  SineEaseOutIn,
  ElasticEaseOut,
  ElasticEaseIn,
  ElasticEaseInOut,
  ElasticEaseOutIn,
  BounceEaseOut,
  BounceEaseIn,
  BounceEaseInOut,
  BounceEaseOutIn,
  BackEaseOut,
  BackEaseIn,
  BackEaseInOut,
  BackEaseOutIn,
};
std::optional<Ease> FindEase(std::string_view name);  // "BackEaseOut"

// How far a tween has come after this share of its time; both from 0 to 1.
float Eased(Ease ease, float progress);

namespace EaseFunction {
float GetEaseProgress(Ease ease, float progress);  // the same, but those listed before QuadEaseOut count as linear
}

}  // namespace engine
