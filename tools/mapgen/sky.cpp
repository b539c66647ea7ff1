/*
 * Paints the sky by turning each pixel into a direction and asking SkyColor for its colour.
 * SkyColor works from back to front: gradient, glow and disc of the sun or moon, stars at night,
 * then clouds. Cover and Star are pure functions of their arguments, so the same map gives the
 * same sky. WriteSky stores the picture with a material under the path that WriteScene refers to.
 */
#include "engine/math/trig.h"
#include "tools/mapgen/map.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// The sky as a panorama: fair-weather clouds over a hazy horizon, or the moon and stars.
namespace mapgen {
namespace {

using engine::Clamp01;
using engine::Lerp;
using modelling::Clouds;
using modelling::Smooth;

constexpr int kPeriod = 4096;

// The density of the clouds at a point of a flat layer high up.
float Cover(Vec2 at, float clouds) {
  const Vec2 bent =
      at + Vec2{Clouds(at.x + 90, at.y + 90, kPeriod, 2, 5), Clouds(at.x + 50, at.y + 50, kPeriod, 2, 6)} * 0.5f;
  const float heaps = Clouds(bent.x * 0.55f + 200, bent.y * 0.55f + 200, kPeriod, 6, 7);
  // More clouds lower the threshold: 0.62 at clouds = 0, and 0.50 at clouds = 1.
  const float least = 0.62f - 0.12f * clouds;
  return Smooth(least, least + 0.2f, heaps);
}

// The brightness of the stars: a grid around the sky has one star in some of its cells.
float Star(Vec3 direction) {
  constexpr float kCells = 70;
  const float around = trig::Atan2(direction.x, direction.z), up = trig::Asin(direction.y);
  // Cells get fewer towards the zenith, so that they stay about square. The row's middle is used,
  // so a whole row has one width.
  const float row = std::floor(up * kCells), wide = kCells * std::max(0.1f, trig::Cos((row + 0.5f) / kCells));
  const float x = around * wide, column = std::floor(x);
  const auto chance = [&](unsigned seed) { return modelling::Noise(column + 500, row + 500, kPeriod, seed); };
  if (chance(61) < 0.86f) return 0;
  // The centre keeps 0.25 from the cell's borders and the star's radius is 0.18, so neighbouring
  // cells needn't be searched.
  const Vec2 away{x - column - Lerp(0.25f, 0.75f, chance(63)), up * kCells - row - Lerp(0.25f, 0.75f, chance(64))};
  const float bright = chance(62);
  return Smooth(0.18f, 0.03f, Length(away)) * (0.12f + 0.8f * bright * bright * bright);
}

Color SkyColor(const Air& air, Vec3 direction) {
  const float up = std::max(direction.y, 0.0f);
  // The mix is 0 at the horizon, one half at up = 0.22 and 0.96 at the zenith.
  Color color = Lerp(air.horizon, air.top, 1 - trig::Pow(2, -4.5f * up));
  const Vec3 toSun = air.ToSun();
  const float near = std::max(0.0f, Dot(direction, toSun));
  const float glow = 0.20f * trig::Pow(near, 6.0f) + 0.5f * trig::Pow(near, 160.0f) + Smooth(0.9990f, 0.9995f, near);
  color = {color.r + air.light.r * glow, color.g + air.light.g * glow, color.b + air.light.b * glow, 1};
  // Stars and clouds both fade to nothing before this height, so the early return leaves no seam.
  if (up < 0.02f) return color;
  const float star = air.night ? Star(direction) * Smooth(0.05f, 0.3f, up) : 0;
  color = {color.r + star, color.g + star, color.b + star, 1};

  // Projects the direction onto a flat layer. The 0.12 limits the stretching near the horizon.
  const Vec2 at = Vec2{direction.x, direction.z} * (1.6f / (up + 0.12f));
  const Vec2 sunwards = Vec2{toSun.x, toSun.z} * 0.16f;
  // The second sample lies towards the sun: dense cloud there darkens this point.
  const float cover = Cover(at, air.clouds),
              shade = Clamp01(cover * 0.45f + Cover(at + sunwards, air.clouds) * 0.4f - 0.22f);
  const Color dark = Lerp(air.skyLight, air.horizon, 0.72f);
  const Color lit = air.night ? Lerp(dark, air.light, 0.3f) : Color{1.0f, 0.985f, 0.95f, 1};
  const float haze = Smooth(0.02f, 0.2f, up);  // distant clouds fade in the haze
  return Lerp(color, Lerp(lit, dark, shade), 0.92f * cover * haze);
}

}  // namespace

void WriteSky(const Map& map, const modelling::Output& out) {
  out.Picture(map.folder + "/Sky", modelling::MakePicture(2048, 1024, [&](float u, float v) {
                // v = 0.5 is the horizon. The direction made from both angles has length 1, which
                // Star needs for its arcsine.
                const float around = u * 2 * std::numbers::pi_v<float>, up = (v - 0.5f) * std::numbers::pi_v<float>;
                if (up < -0.1f) return map.air.horizon;
                return SkyColor(map.air,
                                {trig::Sin(around) * trig::Cos(up), trig::Sin(up), trig::Cos(around) * trig::Cos(up)});
              }));
  out.Data(map.folder + "/Sky.material.json",
           {{"shader", "Unlit/Color"}, {"properties", {{"_MainTex", map.folder + "/Sky"}}}});
}

}  // namespace mapgen
