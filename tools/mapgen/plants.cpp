/*
 * Grows plants as meshes of coloured faces and writes them with their colliders and distant forms.
 * For each shape of each entry in kKinds, WritePlants calls WritePlant, which runs the entry's
 * grow function once per level: 0 is the near form, 1 the simple one. The grow functions join
 * trunks, lumps, sheets of twigs and layers of branches in one Solid. The shape's number is the
 * seed, so both levels and the snowy variant agree in size, as long as the numbers drawn first
 * don't depend on the level. FindPlant and PlantPath lead other code to the results.
 */
#include "tools/mapgen/plants.h"

#include "engine/math/trig.h"
#include "tools/mapgen/leaves.h"

#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <random>

namespace mapgen {
namespace {

using engine::Lerp;
using engine::Normalize;
using leaves::InPart;
using modelling::Bright;
using modelling::Rgb;
using modelling::Ring;
using modelling::Solid;

class Chance {
public:
  // Neighbouring seeds give this generator closely related first numbers. The factor spreads
  // shapes 0, 1 and 2 to 17, 7936 and 15855, and the discarded numbers separate them further.
  explicit Chance(unsigned seed) : random_(seed * 7919 + 17) { random_.discard(3); }
  float operator()(float low, float high) { return low + (high - low) * float(random_() % 10000) / 10000; }

private:
  std::minstd_rand random_;
};

struct Leaves {
  Color top, bottom;
  bool plain = false;  // stone, without leaves
};

// A sphere of triangles: an icosahedron, whose faces are divided into four `cuts` times.
struct Ball {
  std::vector<Vec3> corners;
  std::vector<std::array<std::uint32_t, 3>> faces;
  explicit Ball(int cuts) {
    const float t = (1 + std::sqrt(5.0f)) / 2;
    corners = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
               {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
    faces = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
             {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
             {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    for (Vec3& corner : corners) corner = Normalize(corner);
    for (; cuts > 0; --cuts) {
      std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
      const auto middle = [&](std::uint32_t a, std::uint32_t b) {
        // The two faces at an edge share its middle, whichever way round they name it. Separate
        // copies would be moved apart by AddLump's random offsets, and the surface would tear.
        const auto [known, isNew] = middles.try_emplace(std::minmax(a, b), std::uint32_t(corners.size()));
        if (isNew) corners.push_back(Normalize(corners[a] + corners[b]));
        return known->second;
      };
      std::vector<std::array<std::uint32_t, 3>> finer;
      for (const auto& [a, b, c] : faces) {
        const std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
        finer.insert(finer.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
      }
      faces = std::move(finer);
    }
  }
};

// A lump of leaves or stone. Smooth normals make it look as if it consisted of many small parts.
void AddLump(Solid& solid, Vec3 at, Vec3 radius, Leaves colors, int cuts, float rough, Chance& chance,
             float round = 0.8f) {
  Ball ball(cuts);
  std::vector<Vec3> points, normals(ball.corners.size());
  // One offset per corner, in the order of the corners. Ball appends new corners behind the first
  // 12, so with the same random numbers, radius and roughness a coarse and a finer lump agree in
  // those 12.
  for (const Vec3 corner : ball.corners) points.push_back(at + Scale(corner, radius) * chance(1 - rough, 1 + rough));
  for (const auto& [a, b, c] : ball.faces) {
    // The cross product isn't normalized, so large faces count more in the normal of a corner. The
    // comparison with the ball's corner turns it outwards.
    Vec3 flat = Cross(points[b] - points[a], points[c] - points[a]);
    if (Dot(flat, ball.corners[a]) < 0) flat = -flat;
    for (const std::uint32_t i : {a, b, c}) normals[i] += flat;
  }
  for (const auto& [a, b, c] : ball.faces) {
    std::vector<Vec3> corners{points[a], points[b], points[c]};
    Vec3 flat = Normalize(Cross(corners[1] - corners[0], corners[2] - corners[0]));
    const bool turned = Dot(flat, ball.corners[a]) < 0;
    if (turned) flat = -flat;
    std::vector<Vec3> soft;
    std::vector<Vec2> uvs;
    float height = 0;
    const Vec2 start{chance(0.3f, 0.7f), chance(0.25f, 0.75f)};  // each face shows another part of the texture
    for (const std::uint32_t i : {a, b, c}) {
      // `round` blends from the face's own normal to the shared one: 0.8 gives soft foliage, 0.1
      // keeps the edges of stones.
      soft.push_back(Normalize(Lerp(flat, Normalize(normals[i]), round)));
      height += ball.corners[i].y / 3;
      const Vec3 from = points[i] - points[a];
      // The texture runs with the distance from the first corner. InPart stops it at the edge of
      // its part, so a large face can't reach into the twigs or branches.
      const Vec2 at{start.x + (from.x + from.z) * 0.16f, start.y + (from.y + from.z * 0.3f) * 0.12f};
      uvs.push_back(colors.plain ? leaves::kPlain : InPart(leaves::kFoliage, at));
    }
    // The order of the corners decides which side is the front, so it has to change with the
    // normal.
    if (turned) {
      std::swap(corners[1], corners[2]);
      std::swap(soft[1], soft[2]);
      std::swap(uvs[1], uvs[2]);
    }
    // height is the mean y on the unit ball: 0 gives an even mixture of both colours, 0.5 gives
    // 0.8 of the top colour.
    solid.AddFace(corners, soft, uvs, Lerp(colors.bottom, colors.top, height * 0.6f + 0.5f));
  }
}

// Bunches of leaves around a crown: flat sheets that face outwards, lit like its surface.
void AddTwigs(Solid& solid, Vec3 at, Vec3 radius, Leaves colors, int count, float size, Chance& chance) {
  for (int i = 0; i < count; ++i) {
    // up falls from almost 1 to about -0.7, which leaves the underside of the crown without
    // sheets: 34 of them go from 0.975 to -0.675.
    const float up = 1 - 1.7f * (float(i) + 0.5f) / float(count), flat = std::sqrt(std::max(0.0f, 1 - up * up));
    const float angle = float(i) * 2.4f + chance(-0.3f, 0.3f);
    const Vec3 out{trig::Sin(angle) * flat, up, trig::Cos(angle) * flat};
    const Vec3 face = Normalize(out + Vec3{chance(-0.4f, 0.4f), chance(-0.2f, 0.5f), chance(-0.4f, 0.4f)});
    const float large = size * chance(0.42f, 0.56f), turn = chance(0, 6.28f);
    // For a sheet that lies almost flat, the cross product with kUp would be near zero and give no
    // usable direction.
    const Vec3 right = Normalize(Cross(std::fabs(face.y) > 0.9f ? engine::kForward : engine::kUp, face)),
               above = Cross(face, right);
    // side and grow are perpendicular and equally long, so the sheet is a square, turned at random
    // in its plane.
    const Vec3 side = (right * trig::Cos(turn) + above * trig::Sin(turn)) * large, grow = Cross(face, side);
    const Vec3 from = at + Scale(out, radius);
    const Vec3 corners[] = {from - side - grow, from - side + grow, from + side + grow, from + side - grow};
    Vec3 normals[4];
    for (int k = 0; k < 4; ++k) normals[k] = Normalize(Normalize(corners[k] - at) + Vec3{0, 0.15f, 0});
    const Vec2 uvs[] = {InPart(leaves::kTwig, {0.02f, 0.02f}), InPart(leaves::kTwig, {0.02f, 0.98f}),
                        InPart(leaves::kTwig, {0.98f, 0.98f}), InPart(leaves::kTwig, {0.98f, 0.02f})};
    // The sheet's own direction, for the shader, which drops sheets seen from their edge (leaves.glsl).
    const Vec3 upwards = face.y < 0 ? -face : face;
    // x and z suffice, as y isn't negative after the turn and follows from length 1. The 2 moves
    // both into the range from 1 to 3, distinct from the zero that the reset below restores for
    // other faces.
    solid.uv2 = {2 + upwards.x, 2 + upwards.z};
    solid.AddFace(corners, normals, uvs, Lerp(colors.bottom, colors.top, up * 0.45f + 0.6f));
    solid.uv2 = {};
  }
}

void AddTrunk(Solid& solid, Vec3 from, Vec3 to, float low, float high, Color color, int sides) {
  const engine::Quat turn = engine::FromToRotation(engine::kUp, to - from);
  std::vector<Ring> rings;
  for (const auto& [center, radius] : {std::pair(from, low), std::pair(to, high)}) {
    Ring ring = modelling::Circle(radius, sides);
    for (Vec3& corner : ring) corner = center + turn * corner;
    rings.push_back(std::move(ring));
  }
  solid.Add(rings, color, true, leaves::kPlain);
}

// ---- kinds of plants

// Layers of branches, each with a ragged edge.
void Spruce(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(7.5f, 10.5f), wide = chance(1.9f, 2.4f);
  const Color dark = Rgb(0x4B6A50), light = Lerp(Rgb(0x6B8D5F), Rgb(0x7F9D68), chance(0, 1));
  // The trunk starts half a metre under the origin, so that its foot doesn't show on a slope.
  AddTrunk(solid, {0, -0.5f, 0}, {0, 1.8f, 0}, 0.26f, 0.18f, Rgb(0x6E5A47), level ? 4 : 5);
  const int tiers = level ? 2 : 6, sides = level ? 5 : 8;
  for (int tier = 0; tier < tiers; ++tier) {
    const float t = float(tier) / float(tiers), next = float(tier + 1) / float(tiers);
    // Each tier reaches into the next, so that no gap shows between them. With tall = 9 and six
    // tiers, the first goes from 1.1 to 3.3 metres and the second starts at 2.3. min keeps the
    // last one within the tree's height.
    const float bottom = Lerp(1.1f, tall, t * 0.93f), top = std::min(tall, Lerp(1.1f, tall, next) + 0.9f);
    const float reach = wide * (1 - t * 0.82f) * chance(0.93f, 1.07f);
    const float start = chance(0, 6);
    const Vec3 tip{chance(-0.08f, 0.08f), top, chance(-0.08f, 0.08f)};
    const Color color = Lerp(dark, light, 0.35f + 0.65f * t);
    for (int i = 0; i < sides; ++i) {
      const auto rim = [&](int corner) {
        const float angle = start + float(corner % sides) * 2 * std::numbers::pi_v<float> / float(sides);
        return Vec3{trig::Sin(angle) * reach, bottom + 0.12f * float(corner % 2), trig::Cos(angle) * reach};
      };
      const auto out = [&](Vec3 p) { return Normalize(Vec3{p.x, reach * 0.75f, p.z}); };
      // The tip's normal uses the sum of both rim corners. Its own x and z are near zero and would
      // let it point almost straight up on all sides of the tree.
      const Vec3 corners[] = {rim(i), tip, rim(i + 1)},
                 normals[] = {out(corners[0]), out(corners[0] + corners[2]), out(corners[2])};
      // The rim gets the ragged lower end of the branch texture, the tip its dense upper end.
      const Vec2 uvs[] = {InPart(leaves::kBranch, {0, 0}), InPart(leaves::kBranch, {0.5f, 1}),
                          InPart(leaves::kBranch, {1, 0})};
      solid.AddFace(corners, normals, uvs, color);
    }
  }
}

// From afar the crown is one lump of 20 faces, a little larger to make up for the missing twigs.
// Close by, a darker lump of 80 faces fills the gaps between the sheets around it. The levels draw
// different amounts from chance here, so a plant has to draw what both share before this call.
void Crown(Solid& solid, Vec3 at, Vec3 radius, Leaves leaves, int level, int twigs, float twig, Chance& chance) {
  if (level) return AddLump(solid, at, radius * 1.05f, leaves, 0, 0.1f, chance);
  AddLump(solid, at, radius * 0.8f, {Lerp(leaves.bottom, leaves.top, 0.55f), Bright(leaves.bottom, 0.85f)}, 1, 0.12f,
          chance);
  AddTwigs(solid, at, radius * 0.86f, leaves, twigs, twig, chance);
}

void Oak(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(3.6f, 4.6f), size = chance(2.1f, 2.7f), hue = chance(0, 1);
  const Leaves leaves{Lerp(Rgb(0x9DB062), Rgb(0xB5B568), hue), Lerp(Rgb(0x64804A), Rgb(0x7A8A4A), hue)};
  const Vec3 top{chance(-0.3f, 0.3f), tall, chance(-0.3f, 0.3f)};
  AddTrunk(solid, {0, -0.5f, 0}, top, 0.36f, 0.22f, Rgb(0x76634E), level ? 4 : 6);
  Crown(solid, top, Vec3{1.15f, 0.9f, 1.15f} * size, leaves, level, 34, size * 1.15f, chance);
}

void Birch(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(4.6f, 5.8f), size = chance(1.25f, 1.5f), hue = chance(0, 1);
  const Leaves leaves{Lerp(Rgb(0xB7C373), Rgb(0xD6C96E), hue), Lerp(Rgb(0x859C58), Rgb(0xA5A256), hue)};
  const Vec3 top{chance(-0.3f, 0.3f), tall, chance(-0.3f, 0.3f)};
  AddTrunk(solid, {0, -0.5f, 0}, top, 0.17f, 0.09f, Rgb(0xDAD6C8), level ? 3 : 5);
  Crown(solid, top + Vec3{0, size * 0.2f, 0}, Vec3{1, 1.75f, 1} * size, leaves, level, 28, size * 1.35f, chance);
}

void Poplar(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(5.0f, 6.0f);
  const Leaves leaves{Rgb(0x9DB168), Rgb(0x627D4F)};
  AddTrunk(solid, {0, -0.5f, 0}, {0, 4.5f, 0}, 0.26f, 0.16f, Rgb(0x7D6D59), level ? 3 : 5);
  // The centre rises with the vertical radius, so the crown starts about 1.6 metres above the
  // ground at any height and ends near 1.6 + 2 * tall, between 11.6 and 13.6.
  Crown(solid, {0, 1.6f + tall, 0}, {chance(1.1f, 1.3f), tall, chance(1.1f, 1.3f)}, leaves, level, 36, 1.9f, chance);
}

void Bush(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float size = chance(0.75f, 1.1f), hue = chance(0, 1);
  const Leaves leaves{Lerp(Rgb(0x9BAC65), Rgb(0xB6AF69), hue), Lerp(Rgb(0x647B4B), Rgb(0x7D8250), hue)};
  // The centre lies lower than the vertical radius, so the bush reaches into the ground and needs
  // no trunk.
  Crown(solid, {0, size * 0.45f, 0}, Vec3{1.15f, 0.8f, 1} * size, leaves, level, 16, size * 1.3f, chance);
}

void Stone(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float size = chance(0.8f, 1.5f);
  // Level 1 has no cut, and its 12 corners are among those of level 0. WritePlant uses it as the
  // collider, which therefore stays close to the visible stone.
  AddLump(solid, {0, size * 0.25f, 0}, Vec3{chance(1, 1.4f), chance(0.6f, 0.9f), 1} * size,
          {Rgb(0xB3AC9C), Rgb(0x7F7A70), true}, level ? 0 : 1, 0.28f, chance, 0.1f);
}

// Dark and slim, for southern houses and roads.
void Cypress(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(4.2f, 5.4f);
  const Leaves leaves{Rgb(0x6F8350), Rgb(0x43583B)};
  AddTrunk(solid, {0, -0.5f, 0}, {0, 3, 0}, 0.2f, 0.14f, Rgb(0x7D6D59), level ? 3 : 5);
  Crown(solid, {0, 0.7f + tall, 0}, {chance(0.75f, 0.95f), tall, chance(0.75f, 0.95f)}, leaves, level, 34, 1.4f,
        chance);
}

void Olive(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(2.1f, 2.7f), size = chance(1.6f, 2.0f);
  const Leaves leaves{Rgb(0xB3B78C), Rgb(0x7F8862)};
  const Vec3 knee{chance(-0.35f, 0.35f), tall * 0.5f, chance(-0.35f, 0.35f)}, top{0, tall, 0};
  AddTrunk(solid, {0, -0.5f, 0}, knee, 0.42f, 0.28f, Rgb(0x8A7A66), level ? 3 : 5);
  // Both pieces have the radius 0.28 at the knee, so that they meet there without a step.
  AddTrunk(solid, knee, top, 0.28f, 0.2f, Rgb(0x8A7A66), level ? 3 : 5);
  Crown(solid, top + Vec3{0, size * 0.3f, 0}, Vec3{1.2f, 0.72f, 1.2f} * size, leaves, level, 26, size * 1.1f, chance);
}

// A flat crown of needles on a high trunk.
void Pine(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(6.2f, 7.8f), size = chance(2.6f, 3.4f);
  const Leaves leaves{Rgb(0x92A05C), Rgb(0x566B42)};
  const Vec3 top{chance(-0.8f, 0.8f), tall, chance(-0.8f, 0.8f)};
  AddTrunk(solid, {0, -0.5f, 0}, top, 0.3f, 0.2f, Rgb(0x9A7357), level ? 4 : 6);
  Crown(solid, top + Vec3{0, 0.5f, 0}, Vec3{1.1f, 0.4f, 1.1f} * size, leaves, level, 34, size * 0.95f, chance);
}

void Scrub(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float size = chance(0.6f, 0.95f);
  const Leaves leaves{Lerp(Rgb(0xB7A766), Rgb(0xA9AF78), chance(0, 1)), Rgb(0x877B4C)};
  Crown(solid, {0, size * 0.4f, 0}, Vec3{1.15f, 0.75f, 1} * size, leaves, level, 14, size * 1.2f, chance);
}

// A tree without leaves.
void Bare(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float tall = chance(6.2f, 7.8f);
  const Color bark = Rgb(0x73655A);
  const Vec3 top{chance(-0.5f, 0.5f), tall, chance(-0.5f, 0.5f)};
  AddTrunk(solid, {0, -0.5f, 0}, top, 0.3f, 0.05f, bark, level ? 3 : 5);
  const int branches = level ? 5 : 11;
  for (int i = 0; i < branches; ++i) {
    const float up = 0.3f + 0.62f * float(i) / float(branches), angle = float(i) * 2.4f + chance(-0.3f, 0.3f);
    const Vec3 from = top * up, out{trig::Sin(angle), chance(0.5f, 0.9f), trig::Cos(angle)};
    // The lower a branch, the longer: 0.34 of the tree's height at up = 0.3, but only 0.12 at the
    // highest near one, where up is 0.86, both times the length of `out`.
    const Vec3 to = from + out * (tall * 0.4f * (1.15f - up));
    AddTrunk(solid, from, to, 0.11f, 0.03f, bark, 3);
    if (level) continue;
    for (const float part : {0.4f, 0.7f}) {
      const float turn = angle + (part > 0.5f ? -0.8f : 0.8f);
      const Vec3 twig = from + (to - from) * part;
      AddTrunk(solid, twig, twig + Vec3{trig::Sin(turn), 0.8f, trig::Cos(turn)} * (tall * 0.13f), 0.05f, 0.015f, bark,
               3);
    }
  }
}

// Large enough to hide a tank.
void Boulder(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const float size = chance(2.1f, 2.9f);
  AddLump(solid, {0, size * 0.3f, 0}, Vec3{chance(1.1f, 1.5f), chance(0.8f, 1), 1} * size,
          {Rgb(0xC2A78A), Rgb(0x8D7763), true}, level ? 0 : 1, 0.28f, chance, 0.1f);
}

// Bushes in a ring, around others, dense enough to hide a tank. Darker than all that doesn't hide anybody.
void Thicket(Solid& solid, unsigned seed, int level) {
  Chance chance(seed);
  const Leaves leaves{Rgb(0x7E9B58), Rgb(0x3C5B3B)};
  constexpr int kRing = 7;
  // The last round, i = kRing, puts a bush in the middle. At 3.15 metres from it, neighbours in
  // the ring are 2.7 metres apart, less than their two radii together, which are 3.6 at medium
  // size.
  for (int i = 0; i <= kRing; ++i) {
    const float angle = float(i) * 2 * std::numbers::pi_v<float> / kRing + chance(-0.15f, 0.15f),
                out = i < kRing ? chance(2.9f, 3.4f) : 0, size = chance(1.55f, 1.95f);
    const Vec3 at{trig::Sin(angle) * out, size * 0.75f, trig::Cos(angle) * out};
    const Vec3 radius = Vec3{1.15f, 0.95f, 1.15f} * size;
    AddLump(solid, at, radius * (level ? 1.05f : 0.9f), leaves, 0, 0.1f, chance);
    if (!level) AddTwigs(solid, at, radius * 0.86f, leaves, 18, size * 1.25f, chance);
  }
}

// A kind that falls gets a box of its width and a distant form; one that neither falls nor hides
// gets a convex collider from its own mesh. A value in hides sets the width of a thicket's box and
// leaves out the distant form. Kinds with winter are also written with snow. Names must be unique,
// as they become file names.
constexpr PlantKind kKinds[] = {
    {"spruce", 3, 0.5f, 3.0f, true, true, Spruce},
    {"oak", 3, 0.6f, 4.6f, true, false, Oak},
    {"birch", 3, 0.35f, 3.0f, true, false, Birch},
    {"poplar", 2, 0.5f, 2.6f, true, false, Poplar},
    {"bush", 3, 0.8f, 1.6f, true, false, Bush},
    {"stone", 3, 2, 2.4f, false, true, Stone},
    {"cypress", 2, 0.4f, 2.2f, true, false, Cypress},
    {"olive", 3, 0.6f, 4.2f, true, false, Olive},
    {"pine", 3, 0.5f, 4.6f, true, false, Pine},
    {"scrub", 3, 0.8f, 1.6f, true, true, Scrub},
    {"bare", 3, 0.5f, 4.0f, true, true, Bare},
    {"boulder", 3, 5, 5.5f, false, true, Boulder},
    {"pole", 1, 0.35f, 2.0f, true, true, GrowPole, "Maps/Props/Painted"},
    {.name = "thicket",
     .shapes = 3,
     .width = 0,
     .room = 9,
     .falls = false,
     .winter = true,
     .grow = Thicket,
     .hides = 8},
};

}  // namespace

const PlantKind* FindPlant(std::string_view name) {
  const auto found = std::ranges::find(kKinds, name, &PlantKind::name);
  return found == std::end(kKinds) ? nullptr : found;
}

// Shapes count from 0 here and from 1 in the names: shape 2 of spruce with snow is
// Maps/Plants/spruce3_snow. WritePlants writes that file only if shape is below kind.shapes and,
// for snow, kind.winter is set.
std::string PlantPath(const PlantKind& kind, int shape, bool snow) {
  return "Maps/Plants/" + std::string(kind.name) + std::to_string(shape + 1) + (snow ? "_snow" : "");
}

namespace {

void WritePlant(const PlantKind& kind, int shape, bool snow, const modelling::Output& out) {
  const std::string path = PlantPath(kind, shape, snow), name(path, path.rfind('/') + 1);
  Json templates{{"name", name}, {"layer", int(kind.hides > 0 ? kThicket : kind.falls ? kTree : kCover)}};
  for (int level = 0; level < (kind.hides > 0 ? 1 : 2); ++level) {
    Solid solid;
    solid.tile = 2.5f;
    kind.grow(solid, unsigned(shape), level);
    const auto mesh = solid.Take();
    // Snow needs the normals of the finished mesh. It comes before Shade, so that the snow is
    // shaded like the rest.
    if (snow) Snow(*mesh, kSnowOnPlants.x, kSnowOnPlants.y);
    const std::pair<engine::Mesh*, engine::Mat4> alone{mesh.get(), {}};
    modelling::Shade({&alone, 1}, 0.45f);
    const std::string file = path + (level ? "Far" : "");
    out.Mesh(file, *mesh);
    const Json renderer{{"mesh", file}, {"materials", {kind.material}}, {"casting", 0}, {"receivesShadow", false}};
    if (level == 0) {
      templates["components"]["MeshRenderer"] = renderer;
      if (kind.hides > 0) {
        templates["components"]["BoxCollider"] = {{"center", {0, 1, 0}}, {"size", {kind.hides, 4, kind.hides}}};
      } else if (kind.falls) {
        if (kind.width > 0)
          templates["components"]["BoxCollider"] = {{"center", {0, 1.5, 0}}, {"size", {kind.width, 4, kind.width}}};
        templates["components"]["StaticDynamicMeshHolder"] = {
            {"LOD0Mesh", path}, {"LOD1Mesh", path + "Far"}, {"LOD0Render", name}, {"LOD1Render", "Far"}};
      } else {
        // The coarse mesh of the second pass serves as the collider. It isn't drawn, as only
        // falling kinds get a child node for it.
        templates["components"]["MeshCollider"] = {{"mesh", path + "Far"}, {"convex", true}};
      }
    } else if (kind.falls) {
      templates["children"] = {
          {{"name", "Far"}, {"layer", int(kHidden)}, {"components", {{"MeshRenderer", renderer}}}}};
    }
  }
  out.Data(path + ".node.json", templates);
}

}  // namespace

// main skips this when it generates a single map, so a changed plant shows only after a full run.
void WritePlants(const modelling::Output& out) {
  leaves::Write(out);
  WriteWires(out);
  for (const PlantKind& kind : kKinds)
    for (int shape = 0; shape < kind.shapes; ++shape)
      for (const bool snow : {false, true})
        if (!snow || kind.winter) WritePlant(kind, shape, snow, out);
}

}  // namespace mapgen
