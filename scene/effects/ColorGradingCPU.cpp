/*
 * Computes a colour lookup table on the CPU. `Fill` visits each texel of the target, gets a start
 * colour from its place in the strip or from a user's table, passes it through `ColorGradeLDR` and
 * stores it in 8 bits. The settings are members that must be set before; the target's size and
 * pixel memory must exist.
 */
#include "scene/effects/ColorGradingCPU.h"

#include <algorithm>
#include <cmath>

using engine::Clamp01;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace {

constexpr float kMiddleGrey = 0.21763764f;  // the tone that contrast leaves as it is

template <class F> Vec3 Each(Vec3 c, F change) { return {change(c.x), change(c.y), change(c.z)}; }
float Frac(float x) { return x - std::floor(x); }
float Luminance(Vec3 c) { return Dot(c, Vec3{0.2126729f, 0.7151522f, 0.072175f}); }
// Factor 0 gives grey of the same luminance and 1 changes nothing; above 1 channels can leave 0 to
// 1, which the caller clamps.
Vec3 Saturation(Vec3 c, float factor) {
  const Vec3 grey = engine::kOne * Luminance(c);
  return grey + (c - grey) * factor;
}
// `std::pow` of a negative number with a fractional exponent is NaN, so the sign is put aside and
// restored.
float SignedPow(float x, float exponent) { return std::copysign(std::pow(std::abs(x), exponent), x); }
// Wraps once, which suffices from -1 to 2: 1.2 becomes 0.2.
float RotateHue(float hue) { return hue < 0 ? hue + 1 : hue > 1 ? hue - 1 : hue; }

Vec3 HsvToRgb(float hue, float saturation, float value) {
  const auto channel = [&](float offset) {
    const float pure = Clamp01(std::abs(Frac(hue + offset) * 6 - 3) - 1);
    return value * engine::Lerp(1.0f, pure, saturation);
  };
  return {channel(1), channel(0.666666f), channel(0.333333f)};
}

// Two comparisons bring the largest channel to `q.x` and the matching hue offset to `q.z`. Pure
// green gives an offset of -1/3 and no correction, hence hue 1/3.
Vec3 RgbToHsv(Vec3 c) {
  constexpr float kLeast = 0.0001f;  // keeps greys and black from a division by 0
  const Vec4 p = c.y < c.z ? Vec4{c.z, c.y, -1, 0.666666f} : Vec4{c.y, c.z, 0, -0.333333f};
  const Vec4 q = c.x < p.x ? Vec4{p.x, p.y, p.w, c.x} : Vec4{c.x, p.y, p.z, p.x};
  const float spread = q.x - std::min(q.w, q.y);
  return {std::abs(q.z + (q.w - q.y) / (6 * spread + kLeast)), spread / (q.x + kLeast), q.x};
}

// Byte offset at four bytes per pixel. Places beyond the edge count as the edge, which `Sample`
// and `CurvesAt` rely on.
std::size_t PixelAt(const engine::Texture& texture, int x, int y) {
  const auto within = [](int at, int size) { return std::size_t(std::clamp(at, 0, size - 1)); };
  return (within(y, texture.height) * std::size_t(texture.width) + within(x, texture.width)) * 4;
}

Vec4 Texel(const engine::Texture& texture, int x, int y) {
  const std::uint8_t* pixel = &texture.pixels.at(PixelAt(texture, x, y));
  return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, float(pixel[3]) / 255};
}

Vec4 CurvesAt(const engine::Texture* curves, float u) {
  // Neutral: the saturation factor becomes 8 * 0.5 * 0.5 * 0.5 = 1 and the hue shift 0.5 - 0.5 =
  // 0.
  if (!curves) return {0.5f, 0.5f, 0.5f, 0.5f};
  return Texel(*curves, int(u * float(curves->width)), int(0.25f * float(curves->height)));
}

Vec3 Sample(const engine::Texture& texture, Vec2 uv) {  // the four texels around a point, blended
  // Texel centres lie at halves: with width 4, 0.5 gives 1.5, an equal blend of texels 1 and 2.
  const float x = uv.x * float(texture.width) - 0.5f, y = uv.y * float(texture.height) - 0.5f;
  const int left = int(std::floor(x)), low = int(std::floor(y));
  const auto texel = [&](int right, int up) {
    const Vec4 c = Texel(texture, left + right, low + up);
    return Vec3{c.x, c.y, c.z};
  };
  return Lerp(Lerp(texel(0, 0), texel(1, 0), Frac(x)), Lerp(texel(0, 1), texel(1, 1), Frac(x)), Frac(y));
}

Vec3 GetLutStripValue(Vec2 uv, Vec4 strip) {
  uv = uv - Vec2{strip.y, strip.z};
  const float red = Frac(strip.x * uv.x);
  return Vec3{red, uv.x - red / strip.x, uv.y} * strip.w;
}

template <class F> void Fill(engine::Texture& lut, F colorAt) {
  for (int x = 0; x < lut.width; ++x)
    for (int y = 0; y < lut.height; ++y) {
      const Vec3 color = colorAt(Vec2{float(x) / float(lut.width), float(y) / float(lut.height)});
      std::uint8_t* pixel = &lut.pixels.at(PixelAt(lut, x, y));
      // Adding 0.5 rounds to the nearest step. `colorAt` must return 0 to 1, or the conversion to
      // a byte wouldn't fit.
      for (int channel = 0; channel < 3; ++channel) pixel[channel] = std::uint8_t(color[channel] * 255 + 0.5f);
      pixel[3] = 255;
    }
}

}  // namespace

Vec3 ColorGradingCPU::ColorGradeLDR(Vec3 colorLinear) const {
  // Contrast stretches the distance from middle grey: at 2, 0.3 becomes about 0.38.
  Vec3 c = Each(colorLinear * Brightness, [this](float x) { return (x - kMiddleGrey) * HueSatCon.z + kMiddleGrey; });
  c = Scale(Scale(c, ColorFilter), Gain) + Lift;
  // Contrast and lift can make channels negative; they become 0 before the conversion to hue.
  c = engine::Max({}, {SignedPow(c.x, InvGamma.x), SignedPow(c.y, InvGamma.y), SignedPow(c.z, InvGamma.z)});

  const Vec3 hsv = RgbToHsv(c);
  // Three curves, read by hue, saturation and luminance, multiply into one factor. It is applied
  // last, after the hue has been turned.
  const float saturation =
      8 * CurvesAt(Curves.get(), hsv.x).y * CurvesAt(Curves.get(), hsv.y).z * CurvesAt(Curves.get(), Luminance(c)).w;
  const float hue = hsv.x + HueSatCon.x;
  c = HsvToRgb(RotateHue(hue + CurvesAt(Curves.get(), hue).x - 0.5f), hsv.y, hsv.z);
  return Each(Saturation(c, saturation * HueSatCon.y), [](float x) { return Clamp01(x); });
}

void ColorGradingCPU::ColorGradingFragLDRFromScratch(engine::Texture& TargetLut) const {
  Fill(TargetLut, [this](Vec2 uv) { return ColorGradeLDR(GetLutStripValue(uv, Lut2D_Params)); });
}

void ColorGradingCPU::ColorGradingFragLDR(engine::Texture& TargetLut, const engine::Texture& UserLut) const {
  // The tables may differ in size, as places are relative. They must be two textures: `Sample`
  // reads neighbours that `Fill` would already have overwritten.
  Fill(TargetLut, [&](Vec2 uv) { return ColorGradeLDR(Sample(UserLut, uv)); });
}
