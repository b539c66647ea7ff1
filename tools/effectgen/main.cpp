// effectgen OUTPUT: generates the images that cover the whole screen: frames, the scope, blood, cracked glass, and
// those for night vision. Each is stretched to the screen's aspect ratio.
#include "tools/modelling/output.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

using namespace modelling;
using engine::Clamp01;
using engine::Lerp;

constexpr float kPi = 3.14159265f, kShape = 16 / 9.f;

Color Sheet(Color color, float alpha) { return {color.r, color.g, color.b, alpha}; }

// The distance from the middle of the screen: 0 there, 1 at the middles of its sides, more in its corners.
float Out(float u, float v, float roundness) {
  const float x = std::fabs(u - 0.5f) * 2, y = std::fabs(v - 0.5f) * 2;
  return std::pow(std::pow(x, roundness) + std::pow(y, roundness), 1 / roundness);
}

// ---- frames

Color BattleFrame(float u, float v) { return Sheet(Rgb(0x14110D), 0.5f * Smooth(0.85f, 1.5f, Out(u, v, 2))); }
Color LobbyFrame(float u, float v) { return Sheet(Rgb(0x0D1118), 0.45f * Smooth(0.8f, 1.45f, Out(u, v, 2))); }

Color Scope(float u, float v) {
  const float out = Out(u, v, 3.2f) / 0.93f;
  const float rim = Smooth(0.955f, 0.985f, out) * Smooth(1.03f, 1.0f, out);
  const Color dark = Lerp(Rgb(0x07090A), Rgb(0x3B4244), rim * (0.35f + 0.65f * v));
  return Sheet(dark, std::max(0.97f * Smooth(0.965f, 0.98f, out), 0.55f * Smooth(0.7f, 1, out)));
}

// ---- damage

// Drops of two sizes, denser towards the edges until they merge.
Color Blood(float u, float v) {
  const float out = Out(u, v, 2.6f) + 0.3f * (Clouds(u * 5, v * 3, 16, 2, 3) - 0.5f);
  float wet = 0.7f * Smooth(0.75f, 1.4f, out);
  for (const int drops : {11, 25}) {
    const auto bend = [&](unsigned seed) {
      return 0.3f * (Clouds(u * float(drops) * 3, v * float(drops) * 2, 256, 2, seed) - 0.5f);
    };
    const float x = u * float(drops) * kShape + bend(1), y = v * float(drops) + bend(2);
    const float size = 0.7f * Smooth(0.78f, 1.4f, out);
    if (size > 0.06f) wet = std::max(wet, Smooth(size, size * 0.8f, Cells(x, y, 64, unsigned(drops)).nearest));
  }
  return Sheet(Lerp(Rgb(0x8F1712), Rgb(0x4E0A09), Smooth(0.8f, 1.35f, out)), 0.65f * wet);
}
Color LowHealth(float u, float v) { return Sheet(Rgb(0xB01E14), 0.95f * Smooth(0.65f, 1.2f, Out(u, v, 2.4f))); }

// A hit in glass: cracks radiate from it, shorter ones connect them, and the splinters between them shine a little.
struct Crack {
  Vec2 at;
  float reach;  // length of the longest crack, in screen heights
  int rays;
  unsigned seed;

  float Chance(int ray, int what) const { return Noise(float(ray % rays), float(what), 997, seed); }

  // The angle of a crack at this distance, in cracks around the hit. Cracks are straight for a while, then change
  // direction.
  float Edge(int ray, float far) const {
    const float knots = std::sqrt(far) * 9;
    const int knot = int(knots);
    const float bend = Lerp(Chance(ray, 50 + knot), Chance(ray, 51 + knot), knots - float(knot));
    return float(ray) + 0.6f * (Chance(ray, 0) - 0.5f) + 0.3f * (bend - 0.5f);
  }

  float At(float u, float v) const {
    const Vec2 way{(u - at.x) * kShape, v - at.y};
    const float far = Length(way);
    if (far > reach) return 0;
    const float turn = (std::atan2(way.y, way.x) / kPi * 0.5f + 0.5f) * float(rays);
    const float place = turn + float(rays);  // never negative
    int ray = int(std::floor(place));
    const auto edge = [&](int i) { return Edge(i, far); };
    if (place < edge(ray)) --ray;
    if (place >= edge(ray + 1)) ++ray;
    const float before = place - edge(ray), after = edge(ray + 1) - place, width = before + after;
    const auto line = [&](float away, float thickness) { return Smooth(thickness, thickness * 0.25f, away); };
    const auto length = [&](int i) { return reach * (0.45f + 0.55f * Chance(i, 1)); };

    const float step = 2 * kPi / float(rays) * far;  // distance to the next crack at this radius
    const float thin = 0.0042f * (1 - 0.75f * far / reach);
    float bright = std::max(line(before * step, thin) * Smooth(length(ray), length(ray) * 0.8f, far),
                            line(after * step, thin) * Smooth(length(ray + 1), length(ray + 1) * 0.8f, far));
    // Cracks that connect two radial ones.
    const float chord = far * std::cos((before / width - 0.5f) * width * 2 * kPi / float(rays)) / reach;
    const float ring = std::sqrt(chord) * 6 + 0.8f * Chance(ray, 2);
    const int splinter = int(std::floor(ring));
    const float nearest =
        std::min(ring - float(splinter), float(splinter + 1) - ring) / 6 * 2 * std::sqrt(chord) * reach;
    const float inside = Smooth(0.85f, 0.6f, far / std::min(length(ray), length(ray + 1)));
    if (Chance(ray, 10 + splinter) > 0.4f) bright = std::max(bright, 0.8f * inside * line(nearest, thin));
    const float shine = splinter < 4 ? 0.2f * Clamp01(Chance(ray, 30 + splinter) * 2 - 0.8f) : 0;
    return Clamp01(std::max(bright, shine) + Smooth(0.03f, 0.0f, far));
  }
};

// ---- night vision

Color Grain(float u, float v) {
  const float bright = Noise(std::floor(u * 256), std::floor(v * 256), 256, 7);
  return {bright, bright, bright, 1};
}
Color Lines(float, float v) {
  const float bright = 0.5f + 0.5f * std::cos(v * 16 * 2 * kPi);
  return {bright, bright, bright, 1};
}
Color Tube(float u, float v) {
  const float bright = Lerp(0.12f, 1.f, Smooth(1.35f, 0.6f, Out(u, v, 2.2f)));
  return {bright, bright, bright, 1};
}

// A lookup table for shaders: u to the power of 64 v. Reading it for each vertex saves time when the CPU renders.
Color Power(float u, float v) {
  const float power = std::pow(u, 64 * v);
  return {power, power, power, 1};
}

void Write(const Output& out) {
  const auto over = [&out](const std::string& path, int width, auto color) {
    out.Picture(path, MakePicture(width, width * 9 / 16, color));
    out.Data(path + ".png.json", {{"clamp", true}});
  };
  over("GUI/Battle/ScreenMask_t", 256, BattleFrame);
  over("GUI/Battle/ScreenMaskDepot_t", 256, LobbyFrame);
  over("GUI/Battle/CameraZoom_c", 1024, Scope);
  over("GUI/Battle/BloodEffect_c", 1024, Blood);
  over("GUI/Battle/LowHpEffect_c", 256, LowHealth);
  const Crack small{{0.77f, 0.70f}, 0.34f, 11, 11}, medium{{0.2f, 0.62f}, 0.55f, 13, 23},
      large{{0.70f, 0.3f}, 0.95f, 17, 37};
  over("Shaders/Fx/BattleEffect_BrokenGlass", 1024,
       [&](float u, float v) { return Color{small.At(u, v), medium.At(u, v), large.At(u, v), 1}; });
  over("Shaders/Fx/NightVision_Vignette", 256, Tube);
  over("Common/PowLookup", 256, Power);
  out.Picture("Shaders/Fx/NightVision_Noise", MakePicture(256, 256, Grain));
  out.Picture("Shaders/Fx/NightVision_ScanLine", MakePicture(4, 128, Lines));
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 2) throw std::runtime_error("usage: effectgen OUTPUT");
  Write(Output(arguments[1]));
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "effectgen: %s\n", error.what());
  return 1;
}
