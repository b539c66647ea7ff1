/*
 * Turns the share of time that has passed into the share of the way that a tween has come. Each
 * family supplies only its EaseIn; templates derive the other three forms from it. The tables are
 * indexed by the number of the Ease, first kPlain and then four forms per family, so their order
 * must match the enum. FindEase walks the same tables to get from a name back to the number.
 */
#include "engine/ui/ease.h"

#include "base/Enum.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Maps 0 to 0 and 1 to 1.
using Equation = float (*)(float x);

// ---- EaseIn of each family

float Quad(float x) { return x * x; }
float Cubic(float x) { return x * x * x; }
float Quart(float x) { return x * x * x * x; }
float Quint(float x) { return x * x * x * x * x; }
// Needs x within -1 … 1, or the root is of a negative number. Eased clamps its input;
// GetEaseProgress passes it on as it is.
float Circ(float x) { return 1 - std::sqrt(1 - x * x); }
float Sine(float x) { return 1 - std::cos(x * kPi / 2); }
// The power alone would give 1/1024 at 0.
float Expo(float x) { return x == 0 ? 0 : std::exp2(10 * (x - 1)); }

// `tooFar`: how far it first moves in the opposite direction.
float GoBack(float x, float tooFar) { return x * x * ((tooFar + 1) * x - tooFar); }
float Back(float x) { return GoBack(x, 1.70158f); }
// Dips to about -0.2 where Back dips to -0.1. InOut halves it, so BackEaseInOut also goes a tenth
// too far.
float BackWide(float x) { return GoBack(x, 2.5949094f); }

// `period`: duration of one swing.
float Swing(float x, float period) {
  return x == 1 ? 1 : -std::exp2(10 * (x - 1)) * std::sin((x - 1 - period / 4) * 2 * kPi / period);
}
float Elastic(float x) { return Swing(x, 0.3f); }
float ElasticSlow(float x) { return Swing(x, 0.45f); }

// The jumps are pieces of one parabola, with time running backwards from the end. For x = 0.5,
// time is 0.5 and falls into the second jump: away = 0.5 - 1.5 / 2.75 = -0.045, and the result is
// 1 - (0.0156 + 0.75) = 0.234.
float Bounce(float x) {
  constexpr float kSpan = 2.75f, kHeight = kSpan * kSpan;
  constexpr struct {
    float end, middle, floor;  // of one bounce
  } kJumps[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {4, 2.625f, 0.984375f}};
  const float time = 1 - x;
  for (const auto& jump : kJumps) {
    if (time >= jump.end / kSpan) continue;
    const float away = time - jump.middle / kSpan;
    return 1 - (kHeight * away * away + jump.floor);
  }
  // Reached only for x below about -0.45: the last jump ends at 4 / 2.75, beyond any time up to 1.
  return 0;
}

// ---- The other forms, derived from EaseIn

template <Equation in> float Out(float x) { return x == 1 ? 1 : 1 - in(1 - x); }
// Each half runs the curve at double speed over half the way: Quad at 0.25 gives 0.5² / 2 = 0.125.
template <Equation in> float InOut(float x) { return x < 0.5f ? in(2 * x) / 2 : (1 + Out<in>(2 * x - 1)) / 2; }
template <Equation in> float OutIn(float x) { return x < 0.5f ? Out<in>(2 * x) / 2 : (1 + in(2 * x - 1)) / 2; }

struct Family {
  std::string_view name;
  Equation forms[4];
};
constexpr std::string_view kForms[] = {"EaseOut", "EaseIn", "EaseInOut", "EaseOutIn"};

// `inOut` replaces just that one form. The order of the four must be that of kForms.
template <Equation in, Equation inOut = InOut<in>> constexpr Family Of(std::string_view name) {
  return {name, {Out<in>, in, inOut, OutIn<in>}};
}
constexpr Family kFamilies[] = {
    Of<Quad>("Quad"),
    Of<Expo>("Expo"),
    Of<Cubic>("Cubic"),
    Of<Quart>("Quart"),
    Of<Quint>("Quint"),
    Of<Circ>("Circ"),
    Of<Sine, OutIn<Sine>>("Sine"),  // slowest in the middle in both forms; screens rely on that
    Of<Elastic, InOut<ElasticSlow>>("Elastic"),
    Of<Bounce>("Bounce"),
    Of<Back, InOut<BackWide>>("Back"),
};

// In the order of the enum's first six values, because Eased uses the number as the index.
constexpr struct {
  std::string_view name;
  Equation equation;
} kPlain[] = {
    {"Linear", [](float x) { return x; }},
    {"EaseIn", Sine},
    {"EaseOut", Out<Sine>},
    {"EaseInOut", [](float x) { return (1 - std::cos(x * kPi)) / 2; }},
    {"BounceIn", Bounce},
    {"BounceOut", Out<Bounce>},
};
constexpr int kPlainCount = std::size(kPlain), kFormCount = std::size(kForms);

}  // namespace

float EaseFunction::GetEaseProgress(Ease ease, float progress) {
  // BackEaseIn is 43: 43 - 6 = 37 gives family 37 / 4 = 9 and form 37 % 4 = 1.
  const int index = Num(ease) - kPlainCount;
  if (index < 0 || index >= int(std::size(kFamilies)) * kFormCount) return progress;
  return kFamilies[index / kFormCount].forms[index % kFormCount](progress);
}

float Eased(Ease ease, float progress) {
  const float x = std::clamp(progress, 0.0f, 1.0f);
  const int index = Num(ease);
  return index >= 0 && index < kPlainCount ? kPlain[index].equation(x) : EaseFunction::GetEaseProgress(ease, x);
}

std::optional<Ease> FindEase(std::string_view name) {
  for (int i = 0; i < kPlainCount; ++i)
    if (kPlain[i].name == name) return Ease(i);
  // "BackEaseOut" is family 9 and form 0, so 6 + 9 * 4 + 0 = 42. Both parts must match exactly,
  // including case.
  for (int family = 0; family < int(std::size(kFamilies)); ++family)
    for (int form = 0; form < kFormCount; ++form)
      if (name.starts_with(kFamilies[family].name) && name.substr(kFamilies[family].name.size()) == kForms[form])
        return Ease(kPlainCount + family * kFormCount + form);
  return {};
}

}  // namespace engine
