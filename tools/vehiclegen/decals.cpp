/*
 * Paints flags and side marks by formula: each picture is a function from a position to a colour,
 * which WriteDecals hands to MakePicture. Shapes are signed distances that are positive inside, so
 * std::max joins them and std::min cuts them. Flags pick colours directly or Lay shapes over a
 * background, later ones covering earlier ones. Marks compute one distance for their whole outline
 * and end in Stuck, which derives the rim and the transparency from it.
 */
#include "tools/vehiclegen/decals.h"

#include "engine/math/trig.h"
#include "tools/modelling/output.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <numbers>
#include <span>
#include <vector>

namespace vehiclegen {
namespace {

using namespace modelling;
using engine::Lerp;

constexpr float kPi = std::numbers::pi_v<float>;

// ---- shapes. Each function returns the distance of a point from the shape's edge, negative outside. std::max combines
// shapes. The middle of a picture is 0,0; its height is 1, its width 1.6.

Vec2 Middle(float u, float v) { return {(u - 0.5f) * 1.6f, v - 0.5f}; }

float Disc(Vec2 at, Vec2 middle, float radius) { return radius - Length(at - middle); }
float Bar(Vec2 at, Vec2 middle, Vec2 half) {
  return std::min(half.x - std::fabs(at.x - middle.x), half.y - std::fabs(at.y - middle.y));
}
float Polygon(Vec2 at, std::span<const Vec2> corners) {
  float nearest = 10;
  bool inside = false;
  // Starts with the side between the last corner and the first, so the outline is closed and must
  // not repeat its first corner. Without corners the loop doesn't run, and the result is -10.
  for (std::size_t i = 0, last = corners.size() - 1; i < corners.size(); last = i++) {
    const Vec2 a = corners[i], side = corners[last] - a, from = at - a;
    // The nearest point of a side, as a share of its length: 0 at a, 1 at the previous corner. Two
    // equal corners in a row would divide zero by zero.
    const float along = engine::Clamp01((from.x * side.x + from.y * side.y) / (side.x * side.x + side.y * side.y));
    nearest = std::min(nearest, Length(from - side * along));
    // Counts the sides that cross the point's height to its right; an odd count means inside, also
    // for concave outlines. The first test also rules out level sides, whose side.y of 0 must not
    // reach the division.
    if ((a.y > at.y) != (corners[last].y > at.y) && from.x < side.x * from.y / side.y) inside = !inside;
  }
  return inside ? nearest : -nearest;
}
// A symmetrical shape, given the corners of its right half from top to bottom.
float Twin(Vec2 at, std::span<const Vec2> half) {
  // Corners on the axis aren't mirrored, as that would double them: half of FoxMark's face has
  // five corners, three of them off the axis, so the whole has eight.
  std::vector<Vec2> all(half.begin(), half.end());
  for (std::size_t i = half.size(); i-- > 0;)
    if (half[i].x > 0) all.push_back({-half[i].x, half[i].y});
  return Polygon(at, all);
}
// For details that appear on both sides. An outline that spans the axis needs Twin when Stuck
// draws its rim, because its closing side along x = 0 would count as an edge here.
Vec2 Folded(Vec2 at) { return {std::fabs(at.x), at.y}; }

// Draws a shape onto the picture, with soft edges.
void Lay(Color& picture, float inside, Color color) { picture = Lerp(picture, color, Smooth(-0.006f, 0.006f, inside)); }

// ---- flags

Color RiverFlag(float u, float v) {  // a white wave across blue
  const float wave = v - 0.5f - 0.1f * trig::Sin(u * 9);
  return std::fabs(wave) < 0.13f ? Rgb(0xF2F2EC) : wave > 0 ? Rgb(0x2F6DA8) : Rgb(0x1E4A78);
}
Color SunFlag(float u, float v) {  // a sun that rises over a hill
  const Vec2 at{(u - 0.5f) * 1.57f, v - 0.34f};
  const float out = Length(at), ray = trig::Sin(12 * trig::Atan2(at.y, at.x));
  // The hill is tested first because it hides the sun's lower part: its top is at 0.38 in the
  // middle, above the sun's centre at 0.34.
  if (v < 0.3f + 0.08f * trig::Sin(u * 3.14159f)) return Rgb(0x3E6B3A);
  return out < 0.2f ? Rgb(0xF7D33C) : ray > 0 ? Rgb(0xD9622B) : Rgb(0xE98A3A);
}
Color CheckFlag(float u, float v) { return (int(u * 6) + int(v * 4)) % 2 ? Rgb(0xF4F3EE) : Rgb(0x23262A); }

Color PeaksFlag(float u, float v) {  // three snowy mountains in front of a low sun
  const Vec2 at = Middle(u, v);
  Color flag = Lerp(Rgb(0xF3C987), Rgb(0x5B8FB9), Smooth(0.25f, 0.85f, v));
  Lay(flag, Disc(at, {0.36f, 0.08f}, 0.15f), Rgb(0xFBE9B0));
  constexpr struct {
    float x, top, slope;
    int rock;
  } kPeaks[] = {{-0.45f, 0.12f, 1.1f, 0x6C7F93}, {0.42f, 0, 0.9f, 0x5C6F84}, {-0.02f, 0.32f, 1.25f, 0x44566B}};
  // The table runs from back to front, since each mountain covers those before it.
  for (const auto& peak : kPeaks) {
    const float below = peak.top - peak.slope * std::fabs(at.x - peak.x) - at.y;
    Lay(flag, below, Rgb(peak.rock));
    Lay(flag, std::min(below, at.y - peak.top + 0.17f + 0.04f * trig::Sin(at.x * 45)), Rgb(0xF5F7F6));
  }
  return flag;
}
Color GearFlag(float u, float v) {
  const Vec2 at = Middle(u, v);
  Color flag = std::fabs(at.y) > 0.4f ? Rgb(0xE2B33C) : Rgb(0x8E2A2A);
  const float out = Length(at), tooth = trig::Cos(10 * trig::Atan2(at.y, at.x));
  // The clamp flattens the cosine into teeth with steep flanks, with a radius of 0.3 on a tooth
  // and 0.2 between two. The second distance cuts the hole.
  Lay(flag, std::min(0.25f + 0.05f * std::clamp(3 * tooth, -1.f, 1.f) - out, out - 0.11f), Rgb(0xE2B33C));
  return flag;
}
Color CometFlag(float u, float v) {
  constexpr int kTail[] = {0xE8503A, 0xF2B632, 0x3FA7A0};
  const Vec2 at = Middle(u, v), star{0.36f, 0.14f};
  Color flag = Rgb(0x1C2547);
  // In stripe widths, shifted so that the middle stripe runs from 1 to 2: 0.1 above the slanted
  // line is 0.1 / 0.085 + 1.5 = 2.7, the third colour. Values below 0 have to be excluded before
  // the cast, which would turn -0.5 into 0.
  const float beside = (at.y - star.y) - 0.28f * (at.x - star.x), stripe = beside / 0.085f + 1.5f;
  if (at.x < star.x && stripe >= 0 && stripe < 3) flag = Rgb(kTail[int(stripe)]);
  // ray goes from 0 at each of eight points to 1 halfway between two. The root makes the points
  // slender: at 0.25 the radius is already down from 0.27 to 0.2.
  const float turn = trig::Atan2(at.x - star.x, at.y - star.y),
              ray = std::fabs(std::remainder(turn, kPi / 4)) / (kPi / 8);
  Lay(flag, Lerp(0.27f, 0.13f, std::sqrt(ray)) - Length(at - star), Rgb(0xFFF6DC));
  return flag;
}
Color CloverFlag(float u, float v) {
  const Vec2 at = Middle(u, v), leaf{std::fabs(at.x), std::fabs(at.y - 0.03f)};
  Color flag = std::fabs(at.x) > 0.52f ? Rgb(0x2E7D46) : Rgb(0xF4F3E8);
  Lay(flag, Bar({at.x - 0.25f * (at.y + 0.2f) * (at.y + 0.2f), at.y}, {0, -0.22f}, {0.018f, 0.2f}), Rgb(0x2E7D46));
  // Four hearts: two discs each, and the area between them and the middle.
  const float turned = std::max(leaf.x, leaf.y), less = std::min(leaf.x, leaf.y);
  // Ordering the two folded coordinates maps the four leaves onto one, so a single disc stands for
  // eight.
  Lay(flag, std::max(Disc({turned, less}, {0.2f, 0.085f}, 0.1f), std::min(0.19f - turned, 0.85f * turned - less)),
      Rgb(0x2E7D46));
  return flag;
}
Color AnchorFlag(float u, float v) {
  const Vec2 at = Middle(u, v), side = Folded(at);
  Color flag = Rgb(0x1F4E79);
  if (std::fabs(at.x) > 0.6f) flag = Rgb(0xF2F2EC);
  const float ring = 0.028f - std::fabs(Length(at - Vec2{0, 0.3f}) - 0.06f);
  const float arms = std::min(0.034f - std::fabs(Length(at - Vec2{0, -0.04f}) - 0.27f), -0.1f - at.y);
  constexpr Vec2 kFluke[] = {{0.17f, -0.12f}, {0.33f, -0.16f}, {0.29f, 0.03f}};
  Lay(flag,
      std::max({ring, arms, Bar(at, {0, -0.04f}, {0.032f, 0.28f}), Bar(at, {0, 0.15f}, {0.16f, 0.028f}),
                Polygon(side, kFluke)}),
      Rgb(0xF2F2EC));
  return flag;
}

// ---- marks for the sides of vehicles. They have soft edges and a light rim.

Color Stuck(Color color, float inside) {  // > 0: inside the shape, < 0: outside of it
  const Color rim = Rgb(0xF3F0E6);
  // The outer 0.05 shows the rim and the mark's own colour is reached at 0.08, so callers should
  // pass distances in units of the picture's height.
  Color mixed = Lerp(rim, color, Smooth(0.05f, 0.08f, inside));
  mixed.a = Smooth(-0.01f, 0.01f, inside);
  return mixed;
}
Color StarMark(float u, float v) {
  constexpr float kFifth = 2 * kPi / 5, kOut = 0.47f, kIn = 0.2f;
  const Vec2 at{(u - 0.5f) * 1.6f, v - 0.46f}, tip{kOut, 0};
  const float turn = trig::Atan2(at.x, at.y), folded = std::fabs(turn - std::round(turn / kFifth) * kFifth);
  const Vec2 edge = Vec2{kIn * trig::Cos(kFifth / 2), kIn * trig::Sin(kFifth / 2)} - tip,
             from = Vec2{trig::Cos(folded), trig::Sin(folded)} * Length(at) - tip;
  // Distance from the line between the tip and the inner corner, positive towards the middle of
  // the star, where it is about 0.17.
  return Stuck(Rgb(0xE8B52C), (edge.y * from.x - edge.x * from.y) / -Length(edge));
}
Color RingMark(float u, float v) {
  const float out = Length(Vec2{(u - 0.5f) * 1.67f, v - 0.5f});
  return Stuck(out < 0.16f ? Rgb(0xE2A82E) : out < 0.27f ? Rgb(0xF3F0E6) : Rgb(0x2C5F8F), 0.47f - out);
}
Color BoltMark(float u, float v) {  // two bars that overlap in the middle
  const float x = (u - 0.5f) * 1.6f;
  const auto bar = [&](float from, float middle) {
    const float up = v - from;
    return std::min({0.16f - std::fabs(x - middle - 0.45f * (up - 0.31f)), up - 0.03f, 0.6f - up});
  };
  return Stuck(Rgb(0xF0C22B), std::max(bar(0, 0.04f), bar(0.37f, -0.04f)));
}
Color ArrowsMark(float u, float v) {  // three arrows in a row
  // Shifts the bars back with the distance from the middle line, which bends them into arrows: the
  // second is at u = 0.6 in the middle and at about 0.42 near its ends.
  const float beside = std::fabs(v - 0.5f), along = u + 0.4f * beside - 0.1f;
  float inside = -1;
  for (const float middle : {0.25f, 0.5f, 0.75f}) inside = std::max(inside, 0.095f - std::fabs(along - middle));
  return Stuck(Rgb(0xC64B2F), std::min(1.2f * inside, 0.44f - beside));
}

Color JawsMark(float u, float v) {  // open jaws, facing forward
  const Vec2 at = Middle(u, v);
  // The mouth opens from the hinge at -0.74 to its widest at 0.66. Clamping keeps a negative base,
  // left of the hinge, out of Pow.
  const float open = trig::Pow(engine::Clamp01((at.x + 0.74f) / 1.4f), 0.7f), lip = 0.03f + 0.42f * open;
  const float inside = std::min({lip - std::fabs(at.y), 0.7f - 0.9f * at.y * at.y - at.x, at.x + 0.74f});
  const float place = (at.x + 0.74f) * 6, tooth = 2 * std::fabs(place - std::floor(place) - 0.5f);
  const bool white = lip - std::fabs(at.y) < 0.06f + 0.28f * open * (1 - tooth);
  const bool tongue = Disc({at.x * 0.5f, at.y}, {0.12f, -0.1f}, 0.13f) > 0;
  return Stuck(white ? Rgb(0xF8F6EE) : tongue ? Rgb(0xE0685C) : Rgb(0x8C1F22), inside);
}
Color FoxMark(float u, float v) {
  constexpr Vec2 kFace[] = {{0, 0.22f}, {0.17f, 0.24f}, {0.4f, 0.47f}, {0.46f, 0.02f}, {0, -0.47f}};
  constexpr Vec2 kCheek[] = {{0.46f, 0.02f}, {0.2f, -0.06f}, {0.05f, -0.3f}, {0, -0.47f}, {0.2f, -0.4f}};
  constexpr Vec2 kEar[] = {{0.25f, 0.2f}, {0.35f, 0.33f}, {0.38f, 0.12f}};
  constexpr Vec2 kEye[] = {{0.11f, 0.0f}, {0.25f, 0.09f}, {0.22f, -0.01f}};
  const Vec2 at = Middle(u, v), side = Folded(at);
  Color face = Rgb(0xDB6B27);
  Lay(face, Polygon(side, kCheek), Rgb(0xF6EFE2));
  Lay(face, std::max({Polygon(side, kEar), Polygon(side, kEye), Disc(side, {0, -0.38f}, 0.065f)}), Rgb(0x2A2320));
  return Stuck(face, Twin(at, kFace));
}
Color CrownMark(float u, float v) {
  constexpr Vec2 kCrown[] = {{0, 0.4f}, {0.3f, 0}, {0.62f, 0.26f}, {0.5f, -0.36f}};
  const Vec2 at = Middle(u, v), side = Folded(at);
  Color gold = at.y < -0.17f ? Rgb(0xC98A1E) : Rgb(0xEDB92E);
  Lay(gold, std::max(Disc(side, {0, -0.265f}, 0.055f), Disc(side, {0.3f, -0.265f}, 0.055f)), Rgb(0xB8262B));
  // Joining the shapes before Stuck makes the rim follow their common outline instead of each
  // shape.
  return Stuck(gold, std::max({Twin(at, kCrown), Disc(side, {0.62f, 0.28f}, 0.09f), Disc(side, {0, 0.4f}, 0.09f)}));
}
Color AceMark(float u, float v) {  // the ace of spades
  constexpr Vec2 kTip[] = {{0, 0.47f}, {0.36f, 0.02f}, {0.2f, -0.2f}, {0, -0.2f}};
  constexpr Vec2 kFoot[] = {{0.05f, 0}, {0.19f, -0.46f}};
  const Vec2 at = Middle(u, v);
  return Stuck(Rgb(0x22272E), std::max({Twin(at, kTip), Disc(Folded(at), {0.21f, -0.08f}, 0.19f), Twin(at, kFoot)}));
}
Color PawMark(float u, float v) {
  const Vec2 side = Folded(Middle(u, v));
  const auto toe = [side](Vec2 middle, float radius) {
    return Disc({side.x * 1.25f, side.y}, {middle.x * 1.25f, middle.y}, radius);
  };
  const float sole = std::max(Disc(side, {0, -0.16f}, 0.25f), Disc(side, {0.15f, -0.27f}, 0.16f));
  return Stuck(Rgb(0x2F7F86), std::max({sole, toe({0.14f, 0.29f}, 0.16f), toe({0.39f, 0.1f}, 0.145f)}));
}

}  // namespace

void WriteDecals(const Output& out) {
  constexpr std::pair<const char*, Color (*)(float, float)> kDecals[] = {
      {"flag_river", RiverFlag}, {"flag_sun", SunFlag},     {"flag_race", CheckFlag},    {"flag_peaks", PeaksFlag},
      {"flag_gear", GearFlag},   {"flag_comet", CometFlag}, {"flag_clover", CloverFlag}, {"flag_anchor", AnchorFlag},
      {"mark_star", StarMark},   {"mark_ring", RingMark},   {"mark_bolt", BoltMark},     {"mark_arrows", ArrowsMark},
      {"mark_jaws", JawsMark},   {"mark_fox", FoxMark},     {"mark_crown", CrownMark},   {"mark_ace", AceMark},
      {"mark_paw", PawMark}};
  for (const auto& [name, color] : kDecals) {
    // 256 by 160 has the ratio 1.6 that Middle assumes, so discs come out round.
    out.Picture(std::string("GUI/Decal/") + name, MakePicture(256, 160, color));
    out.Data(std::string("GUI/Decal/") + name + ".png.json", {{"clamp", true}});
  }
}

}  // namespace vehiclegen
