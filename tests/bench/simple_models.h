/*
 * Builds meshes in code from flat polygons. Each shape of the Modeller breaks down into calls of
 * Face, which appends vertices and indices to one growing mesh, and Take finishes that mesh and
 * starts the next. The Make functions below place such shapes in coordinates with y up and, for
 * the tank, z forward. Corner order matters throughout, since it decides both the normal and the
 * side from which a face is seen.
 */
#pragma once

#include "engine/assets/asset.h"

#include <array>
#include <cmath>
#include <random>
#include <vector>

// Models of tanks, trees, rocks and houses, built from simple shapes, so that benchmarks need no assets.
namespace simple_models {

using namespace engine;

// Swaps red and blue and makes the colour opaque: 0xF2E3B0 becomes 0xFFB0E3F2.
constexpr std::uint32_t Paint(int rgb) {
  return 0xFF000000u | std::uint32_t((rgb & 0xFF) << 16 | (rgb & 0xFF00) | (rgb >> 16 & 0xFF));
}

// Builds one mesh from solid shapes with flat faces.
class Modeller {
public:
  // Front faces run clockwise.
  void Face(std::initializer_list<Vec3> corners, std::uint32_t color) {
    const Vec3* p = corners.begin();
    // One normal, taken from the first three corners, serves the whole face. The corners must
    // therefore lie in one plane, and the first three must not lie on one line.
    const Vec3 normal = Normalize(Cross(p[1] - p[0], p[2] - p[0]));
    const auto first = std::uint32_t(mesh_->vertices.size());
    // Corners are added anew for each face, never shared, because neighbouring faces need
    // different normals for their edges to look sharp.
    for (Vec3 corner : corners) {
      // Texture coordinates come from the position, so a pattern runs on across faces that meet.
      const Vec2 uv{corner.x * 0.3f + corner.z * 0.1f, corner.y * 0.3f + corner.z * 0.3f};
      mesh_->vertices.push_back({corner, normal, uv, {}, color});
    }
    // A fan around the first corner: four corners give the triangles 0 1 2 and 0 2 3. This fits
    // convex outlines only.
    for (std::uint32_t i = 2; i < corners.size(); ++i)
      for (std::uint32_t corner : {0u, i - 1, i}) mesh_->indices.push_back(first + corner);
  }
  // A box whose top is smaller by `inset` on each side (x, front, back).
  void Box(Vec3 at, Vec3 half, std::uint32_t color, Vec3 inset = {}) {
    const float x = half.x, y = half.y, z = half.z;
    // Corners a to d are the bottom and e to h the top. Only the top shrinks: inset.y pulls it in
    // at +z, inset.z at -z.
    const Vec3 a = at + Vec3{-x, -y, -z}, b = at + Vec3{x, -y, -z}, c = at + Vec3{x, -y, z}, d = at + Vec3{-x, -y, z};
    const Vec3 e = at + Vec3{-x + inset.x, y, -z + inset.z}, f = at + Vec3{x - inset.x, y, -z + inset.z};
    const Vec3 g = at + Vec3{x - inset.x, y, z - inset.y}, h = at + Vec3{-x + inset.x, y, z - inset.y};
    Face({e, h, g, f}, color);
    Face({a, e, f, b}, color);
    Face({b, f, g, c}, color);
    Face({c, g, h, d}, color);
    Face({d, h, e, a}, color);
    Face({a, b, c, d}, color);
  }
  // Extrudes an outline in (z, y), clockwise seen from +x, along x. The third value of each corner is half the width
  // there.
  void Prism(Vec3 at, std::initializer_list<std::array<float, 3>> outline, std::uint32_t color) {
    const std::vector<std::array<float, 3>> p(outline);
    // The index wraps around, so the last side joins the last corner to the first.
    const auto corner = [&](std::size_t i, float side) {
      const auto& [z, y, width] = p[i % p.size()];
      return at + Vec3{side * width, y, z};
    };
    for (std::size_t i = 0; i < p.size(); ++i)
      Face({corner(i, 1), corner(i, -1), corner(i + 1, -1), corner(i + 1, 1)}, color);
    // Both ends are fans around corner 0, in opposite order so that each faces outwards. The
    // outline has to be convex. Separate triangles allow for widths that differ from corner to
    // corner, which would bend a single polygon.
    for (std::size_t i = 1; i + 1 < p.size(); ++i) {
      Face({corner(0, 1), corner(i, 1), corner(i + 1, 1)}, color);
      Face({corner(0, -1), corner(i + 1, -1), corner(i, -1)}, color);
    }
  }
  // A tapering tube from a to b, closed at b.
  void Tube(Vec3 a, Vec3 b, float radiusA, float radiusB, int sides, std::uint32_t color) {
    // The rim is computed around the y axis and then turned to point from a to b.
    const Quat turn = FromToRotation(kUp, b - a);
    const auto rim = [&](Vec3 center, float radius, int i) {
      const float angle = float(i) * 6.2831853f / float(sides);
      return center + turn * Vec3{std::cos(angle) * radius, 0, std::sin(angle) * radius};
    };
    for (int i = 0; i < sides; ++i) {
      // A radius of 0 at b makes a cone. Its sides are triangles and it needs no cap, as a quad
      // would have two equal corners. The end at a stays open in both cases, so callers hide it
      // inside another shape or below the ground.
      if (radiusB > 0) {
        Face({rim(a, radiusA, i), rim(b, radiusB, i), rim(b, radiusB, i + 1), rim(a, radiusA, i + 1)}, color);
        Face({b, rim(b, radiusB, i + 1), rim(b, radiusB, i)}, color);
      } else {
        Face({rim(a, radiusA, i), b, rim(a, radiusA, i + 1)}, color);
      }
    }
  }
  // A lumpy ball, darker below.
  void Blob(Vec3 at, Vec3 radius, std::uint32_t top, std::uint32_t bottom, std::minstd_rand& random) {
    constexpr int kRings = 4, kSides = 7;
    Vec3 points[kRings + 1][kSides];
    for (int ring = 0; ring <= kRings; ++ring)
      for (int side = 0; side < kSides; ++side) {
        // Ring 0 is the top pole and ring 4 the bottom one. Odd rings are turned by half a side,
        // which staggers the triangles.
        const float up = float(ring) / kRings * 3.14159f,
                    around = (float(side) + 0.5f * float(ring % 2)) * 6.28318f / kSides;
        // Rings between the poles vary from 0.85 to about 1.15 of the radius. Each point there
        // takes one random number, 21 per ball, so the order of calls decides the shape.
        const float lump = ring == 0 || ring == kRings ? 1 : 0.85f + 0.3f * float(random() % 100) / 100;
        points[ring][side] =
            at + Scale({std::sin(up) * std::cos(around) * lump, std::cos(up), std::sin(up) * std::sin(around) * lump},
                       radius);
      }
    for (int ring = 0; ring < kRings; ++ring)
      for (int side = 0; side < kSides; ++side) {
        const int next = (side + 1) % kSides;
        const std::uint32_t color = ring < 2 ? top : bottom;
        const Vec3 a = points[ring][side], b = points[ring][next], c = points[ring + 1][next],
                   d = points[ring + 1][side];
        // On the top ring a and b are the same point, so this triangle would have no area and no
        // normal.
        if (ring > 0) Face({a, b, c}, color);
        Face({a, c, d}, color);
      }
  }
  // Hands over the finished mesh and puts an empty one in its place, so one Modeller can build
  // several parts in turn.
  std::shared_ptr<Mesh> Take() {
    mesh_->Finish();
    return std::exchange(mesh_, std::make_shared<Mesh>());
  }

private:
  std::shared_ptr<Mesh> mesh_ = std::make_shared<Mesh>();
};

// Hull and tracks share one origin. The turret has its own, with its base near y = 0, although the
// hull's body reaches up to about 1.5; whoever draws it has to lift it there.
struct TankModel {
  std::shared_ptr<Mesh> hull, turret, tracks;
};

inline TankModel MakeTank(std::uint32_t paint, std::uint32_t dark) {
  TankModel tank;
  Modeller m;
  // Corners from the front's lower edge upwards and back.
  m.Prism({}, {{2.55f, 0.55f, 0.95f}, {-2.5f, 0.5f, 0.95f}, {-2.85f, 1.1f, 0.95f}, {3.1f, 0.95f, 0.95f}}, dark);
  m.Prism({}, {{3.1f, 0.98f, 1.62f}, {-2.9f, 1.05f, 1.62f}, {-2.75f, 1.5f, 1.5f}, {1.6f, 1.52f, 1.45f}}, paint);
  m.Box({0, 1.56f, -1.9f}, {0.9f, 0.08f, 0.7f}, dark, {0.05f, 0.05f, 0.05f});
  for (float x : {-0.45f, 0.0f, 0.45f}) m.Box({x, 1.66f, -1.9f}, {0.12f, 0.03f, 0.55f}, paint);
  for (float side : {-1.0f, 1.0f}) {
    m.Tube({side * 1.3f, 1.32f, 2.2f}, {side * 1.3f, 1.32f, 2.45f}, 0.12f, 0.12f, 8, Paint(0xF2E3B0));
    m.Box({side * 1.35f, 1.6f, -0.9f}, {0.18f, 0.12f, 0.6f}, dark, {0.03f, 0.03f, 0.03f});
  }
  tank.hull = m.Take();
  m.Prism({},
          {{1.35f, 0.02f, 0.85f},
           {-1.55f, 0.02f, 0.95f},
           {-1.7f, 0.4f, 0.9f},
           {-1.2f, 0.66f, 0.62f},
           {0.7f, 0.7f, 0.6f},
           {1.45f, 0.35f, 0.72f}},
          paint);
  m.Box({0, 0.33f, 1.5f}, {0.36f, 0.24f, 0.22f}, dark, {0.06f, 0.08f, 0});
  // The barrel starts inside the box before it and ends inside the wider sleeve after it, which
  // hides the open ends.
  m.Tube({0, 0.34f, 1.6f}, {0, 0.37f, 4.1f}, 0.13f, 0.095f, 8, paint);
  m.Tube({0, 0.37f, 3.95f}, {0, 0.375f, 4.4f}, 0.16f, 0.16f, 8, dark);
  m.Tube({0.32f, 0.66f, -0.4f}, {0.32f, 0.84f, -0.4f}, 0.27f, 0.23f, 8, dark);
  m.Box({-0.32f, 0.74f, 0.25f}, {0.14f, 0.1f, 0.12f}, dark);
  m.Tube({-0.6f, 0.6f, -1.2f}, {-0.7f, 2.1f, -1.35f}, 0.025f, 0.015f, 4, dark);
  tank.turret = m.Take();
  for (float side : {-1.0f, 1.0f}) {
    m.Prism({side * 1.3f, 0, 0},
            {{1.9f, 0.03f, 0.27f},
             {-1.9f, 0.03f, 0.27f},
             {-2.75f, 0.55f, 0.27f},
             {-2.6f, 0.98f, 0.27f},
             {2.6f, 0.95f, 0.27f},
             {2.85f, 0.62f, 0.27f}},
            Paint(0x3A3733));
    for (int i = 0; i < 6; ++i) {
      // Six wheels from z = -2 to 2, starting at the track's outer face, 1.3 + 0.27 = 1.57. The
      // hubs stick out 0.1, a little more than the wheels' 0.07, to stay visible.
      const float z = float(i) * 0.8f - 2, outer = side * 1.57f;
      m.Tube({outer, 0.44f, z}, {outer + side * 0.07f, 0.44f, z}, 0.36f, 0.33f, 10, Paint(0x5E5A52));
      m.Tube({outer, 0.44f, z}, {outer + side * 0.1f, 0.44f, z}, 0.16f, 0.13f, 6, paint);
    }
  }
  tank.tracks = m.Take();
  return tank;
}

inline std::shared_ptr<Mesh> MakePine(unsigned seed) {
  std::minstd_rand random(seed);
  Modeller m;
  m.Tube({0, -0.4f, 0}, {0, 1.6f, 0}, 0.24f, 0.16f, 5, Paint(0x6B5138));
  const std::uint32_t greens[] = {Paint(0x3F6B45), Paint(0x4A7A4C), Paint(0x568852), Paint(0x64965A)};
  for (int i = 0; i < 4; ++i) {
    // Each cone is 2.1 high but the next starts 1.25 above it, so they overlap by 0.85. The widths
    // fall from 1.9 to 0.64.
    const float y = 1.2f + float(i) * 1.25f, wide = 1.9f - float(i) * 0.42f;
    m.Tube({0, y, 0}, {0.05f, y + 2.1f, 0}, wide, 0, 7, greens[i]);
  }
  return m.Take();
}

inline std::shared_ptr<Mesh> MakeOak(unsigned seed) {
  std::minstd_rand random(seed);
  Modeller m;
  m.Tube({0, -0.4f, 0}, {0.1f, 2.6f, 0}, 0.3f, 0.2f, 6, Paint(0x74593D));
  // The three balls draw from the same generator one after another, so they differ from each
  // other, yet a seed always gives the same tree.
  m.Blob({0, 4.1f, 0}, {2.1f, 1.7f, 2.1f}, Paint(0x7FA653), Paint(0x5F8844), random);
  m.Blob({1.2f, 3.3f, 0.5f}, {1.3f, 1.0f, 1.3f}, Paint(0x76A050), Paint(0x587F40), random);
  m.Blob({-1.0f, 3.5f, -0.7f}, {1.4f, 1.1f, 1.4f}, Paint(0x86AC58), Paint(0x628B47), random);
  return m.Take();
}

inline std::shared_ptr<Mesh> MakeRock(unsigned seed) {
  std::minstd_rand random(seed);
  Modeller m;
  m.Blob({0, 0.2f, 0}, {1.3f, 0.9f, 1.0f}, Paint(0xA39E92), Paint(0x837E75), random);
  return m.Take();
}

inline std::shared_ptr<Mesh> MakeHouse() {
  Modeller m;
  const std::uint32_t wall = Paint(0xE3D6BC), beam = Paint(0x7C5F46), roof = Paint(0xB5654A);
  m.Box({0, 1.6f, 0}, {3, 1.9f, 4}, wall);
  m.Box({0, 0.1f, 0}, {3.1f, 0.5f, 4.1f}, Paint(0x9A948A));
  m.Face({{-3.6f, 3.3f, -4.5f}, {-3.6f, 3.3f, 4.5f}, {0, 5.8f, 4.5f}, {0, 5.8f, -4.5f}}, roof);
  m.Face({{3.6f, 3.3f, 4.5f}, {3.6f, 3.3f, -4.5f}, {0, 5.8f, -4.5f}, {0, 5.8f, 4.5f}}, roof);
  for (float z : {-4.02f, 4.02f}) {
    const Vec3 a{-3, 3.5f, z}, b{0, 5.6f, z}, c{3, 3.5f, z};
    // The two gables look in opposite directions, so their corners run in opposite orders.
    z < 0 ? m.Face({a, b, c}, wall) : m.Face({a, c, b}, wall);
    // Doors and windows are thin boxes that stand out 0.08 from the wall; in the same plane the
    // two surfaces would flicker.
    m.Box({0, 1.2f, z}, {0.6f, 1.1f, 0.06f}, beam);
    for (float x : {-1.9f, 1.9f}) m.Box({x, 2, z}, {0.5f, 0.55f, 0.06f}, Paint(0x5B7183));
  }
  for (float x : {-3.02f, 3.02f})
    for (float z : {-2.2f, 0.0f, 2.2f}) m.Box({x, 2, z}, {0.06f, 0.55f, 0.5f}, Paint(0x5B7183));
  // The chimney's base at 4.5 lies just below the roof, which is at about 4.55 under its outer
  // edge.
  m.Box({1.4f, 5.4f, 1.5f}, {0.4f, 0.9f, 0.4f}, Paint(0x8F6A58));
  return m.Take();
}

}  // namespace simple_models
