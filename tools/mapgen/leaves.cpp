/*
 * Paints the grey leaf texture of the plants and writes it together with two materials that use
 * it. Write makes the left half opaque, then one Painter draws foliage, twig and branch into their
 * own parts, and the right half stays transparent between the leaves. The colours come from the
 * faces of the plants. What is painted where has to match the rectangles in leaves.h, because the
 * meshes find their leaves through those.
 */
#include "tools/mapgen/leaves.h"

#include "engine/math/trig.h"
#include "tools/modelling/canvas.h"
#include "tools/modelling/output.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace mapgen::leaves {
namespace {

using engine::Rect;
using engine::Vec2;
using modelling::Canvas;
using modelling::Color;

constexpr int kPixels = 512;
constexpr float kSide = kPixels;
Rect InPixels(Rect part) { return {part.x * kSide, part.y * kSide, part.width * kSide, part.height * kSide}; }
Color Grey(float bright) { return {bright, bright, bright, 1}; }

struct Painter {
  Canvas& canvas;
  // The fixed seed gives the same picture in each run. The three methods share this sequence, so a
  // change in one also changes what is painted after it.
  std::minstd_rand random{11};
  float Chance(float low, float high) { return low + (high - low) * float(random() % 10000) / 10000; }

  // Dark leaves first, the light ones over them.
  void Foliage() {
    constexpr int kLeaves = 2600;
    const Rect area{0, 0.06f * kSide, kSide / 2, 0.94f * kSide};
    for (int i = 0; i < kLeaves; ++i) {
      const float t = float(i) / kLeaves, angle = Chance(0, 6.28f), length = Chance(13, 22);
      const Vec2 from{Chance(-8, kSide / 2 + 8), Chance(area.y - 8, kSide + 8)};
      canvas.Leaf(from, from + Vec2{trig::Sin(angle), trig::Cos(angle)} * length, length * 0.5f,
                  Grey(0.58f + 0.4f * t * Chance(0.8f, 1.05f)), area);
    }
  }

  void Twig() {
    constexpr int kLeaves = 260;
    const Rect area = InPixels(kTwig);
    const Vec2 middle{area.x + area.width / 2, area.y + area.height * 0.5f};
    for (int i = 0; i < kLeaves; ++i) {
      // The square root spreads the leaves evenly over a disc instead of crowding them in its
      // middle. They start at most 0.36 * 256 = 92 pixels from it and are up to 25 long, which
      // stays below the 128 to the edge.
      const float t = float(i) / kLeaves, angle = Chance(0, 6.28f), out = std::sqrt(Chance(0, 1)) * area.width * 0.36f;
      const Vec2 way{trig::Sin(angle), trig::Cos(angle)}, from = middle + way * out;
      const float turn = angle + Chance(-0.9f, 0.9f), length = Chance(16, 25);
      canvas.Leaf(from, from + Vec2{trig::Sin(turn), trig::Cos(turn)} * length, length * 0.5f,
                  Grey(0.66f + 0.34f * t * Chance(0.85f, 1.05f)), area);
    }
  }

  // Dense at the top, ragged at the bottom.
  void Branch() {
    const Rect area = InPixels(kBranch);
    for (int i = 0; i < 1500; ++i) {
      const float t = float(i) / 1500, up = 1 - t;  // drawn from the bottom to the top
      // reach leaves 0.1 to 0.26 of the height free at the bottom, in arches about 27 pixels wide.
      const float x = area.x + Chance(0, area.width),
                  reach = 0.1f + 0.16f * std::fabs(trig::Sin((x - area.x) * 0.115f));
      const float y = area.y + area.height * (1 - up * (1 - reach) * Chance(0.8f, 1));
      const Vec2 from{x, std::min(y + 26, area.y + area.height + 10)};
      canvas.Leaf(from, from + Vec2{Chance(-7, 7), -Chance(24, 38)}, 5.5f,
                  Grey(0.62f + 0.38f * t * Chance(0.8f, 1.05f)), area);
    }
  }
};

}  // namespace

void Write(const modelling::Output& out) {
  Canvas canvas(kPixels, kPixels, {0.7f, 0.7f, 0.7f, 0});
  canvas.Fill({0, 0, kSide / 2, kSide}, Grey(0.56f));
  Painter painter{canvas};
  painter.Foliage();
  painter.Twig();
  painter.Branch();
  // kPlain lies in this strip, at 0.02 of the height. The even, bright grey leaves the colours of
  // bark and stone nearly unchanged.
  canvas.Fill({0, 0, kSide / 2, 0.05f * kSide}, Grey(0.92f));
  out.Picture("Maps/Plants/Leaves", canvas.Picture());
  out.Data("Maps/Plants/Leaves.png.json", {{"clamp", true}});
  const auto material = [&](const char* name, const char* shader) {
    out.Data(std::string("Maps/Plants/") + name + ".material.json",
             {{"shader", shader}, {"properties", {{"_MainTex", "Maps/Plants/Leaves"}, {"_Cutoff", 0.3}}}});
  };
  material("Leaves", "TarskWar/TreeLeaf");
  material("Far", "Scenery/Cutout");  // doesn't sway in the wind
}

}  // namespace mapgen::leaves
