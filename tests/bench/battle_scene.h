#pragma once

#include "engine/engine.h"
#include "engine/particles/system.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"

#include <random>

// A battle as players see one, made of simple shapes: hills, woods, a lake, 20 vehicles, smoke and fire. The benchmark
// of the whole picture measures it, and its pictures show how the shaders look.
namespace battle_scene {

using namespace engine;

constexpr std::uint32_t Paint(int rgb) {
  return 0xFF000000u | std::uint32_t((rgb & 0xFF) << 16 | (rgb & 0xFF00) | (rgb >> 16 & 0xFF));
}

// Builds one mesh from solid shapes with flat faces.
class Modeller {
public:
  // Front faces run clockwise.
  void Face(std::initializer_list<Vec3> corners, std::uint32_t color) {
    const Vec3* p = corners.begin();
    const Vec3 normal = Normalize(Cross(p[1] - p[0], p[2] - p[0]));
    const auto first = std::uint32_t(mesh_->vertices.size());
    for (Vec3 corner : corners) {
      const Vec2 uv{corner.x * 0.3f + corner.z * 0.1f, corner.y * 0.3f + corner.z * 0.3f};
      mesh_->vertices.push_back({corner, normal, uv, {}, color});
    }
    for (std::uint32_t i = 2; i < corners.size(); ++i)
      for (std::uint32_t corner : {0u, i - 1, i}) mesh_->indices.push_back(first + corner);
  }
  // A box whose top is smaller by `inset` on each side (x, front, back).
  void Box(Vec3 at, Vec3 half, std::uint32_t color, Vec3 inset = {}) {
    const float x = half.x, y = half.y, z = half.z;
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
  // A tapering tube from a to b, closed at b.
  void Tube(Vec3 a, Vec3 b, float radiusA, float radiusB, int sides, std::uint32_t color) {
    const Quat turn = FromToRotation(kUp, b - a);
    const auto rim = [&](Vec3 center, float radius, int i) {
      const float angle = float(i) * 6.2831853f / float(sides);
      return center + turn * Vec3{std::cos(angle) * radius, 0, std::sin(angle) * radius};
    };
    for (int i = 0; i < sides; ++i) {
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
        const float up = float(ring) / kRings * 3.14159f,
                    around = (float(side) + 0.5f * float(ring % 2)) * 6.28318f / kSides;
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
        if (ring > 0) Face({a, b, c}, color);
        Face({a, c, d}, color);
      }
  }
  std::shared_ptr<Mesh> Take() {
    mesh_->Finish();
    return std::exchange(mesh_, std::make_shared<Mesh>());
  }

private:
  std::shared_ptr<Mesh> mesh_ = std::make_shared<Mesh>();
};

// ---- ground

constexpr float kSize = 512, kWater = 2;

inline float Noise(float x, float z, unsigned seed = 0) {  // smooth, 0 … 1
  const auto at = [seed](int i, int j) {
    std::uint32_t h = std::uint32_t(i) * 374761393u + std::uint32_t(j) * 668265263u + seed * 974711u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xFFFF) / 65535.0f;
  };
  const int i = int(std::floor(x)), j = int(std::floor(z));
  const float u = x - float(i), v = z - float(j), a = u * u * (3 - 2 * u), b = v * v * (3 - 2 * v);
  return Lerp(Lerp(at(i, j), at(i + 1, j), a), Lerp(at(i, j + 1), at(i + 1, j + 1), a), b);
}

inline float Height(float x, float z) {
  const float hills =
      Noise(x / 90, z / 90) * 0.7f + Noise(x / 34, z / 34, 1) * 0.22f + Noise(x / 12, z / 12, 2) * 0.05f;
  const float away = Clamp01((Length(Vec2{x, z}) - 60) / 120);  // a plain in the middle, mountains around
  return 4 + (hills - 0.45f) * Lerp(6, 30, away) + away * away * 14;
}
inline Vec3 Ground(float x, float z) { return {x, Height(x, z), z}; }
inline Vec3 GroundNormal(float x, float z) {
  return Normalize(Vec3{Height(x - 1, z) - Height(x + 1, z), 2, Height(x, z - 1) - Height(x, z + 1)});
}

template <class F> std::shared_ptr<const Texture> MakeTexture(int size, F&& color) {
  auto texture = std::make_shared<Texture>();
  texture->width = texture->height = size;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const Color c = color(float(x) / float(size), float(y) / float(size));
      for (float part : {c.r, c.g, c.b, c.a}) texture->pixels.push_back(std::uint8_t(Clamp01(part) * 255));
    }
  return texture;
}

// A colour that varies softly and repeats.
inline std::shared_ptr<const Texture> GroundPicture(Color dark, Color light) {
  return MakeTexture(128, [=](float u, float v) {
    const auto ring = [&](float n, unsigned seed) {  // noise that meets itself at the edges
      const float a = Noise(u * n, v * n, seed), b = Noise(u * n - n, v * n, seed), c = Noise(u * n, v * n - n, seed);
      return Lerp(Lerp(a, b, u * u), Lerp(c, Noise(u * n - n, v * n - n, seed), u * u), v * v);
    };
    return Lerp(dark, light, ring(8, 5) * 0.45f + ring(32, 6) * 0.55f);
  });
}

inline std::shared_ptr<Mesh> GroundPiece(float left, float low, float size, int cells) {
  auto mesh = std::make_shared<Mesh>();
  for (int j = 0; j <= cells; ++j)
    for (int i = 0; i <= cells; ++i) {
      const float x = left + size * float(i) / float(cells), z = low + size * float(j) / float(cells);
      mesh->vertices.push_back({Ground(x, z), GroundNormal(x, z), {x / kSize + 0.5f, z / kSize + 0.5f}, {}});
    }
  const auto row = std::uint32_t(cells + 1);
  for (std::uint32_t j = 0; j + 1 < row; ++j)
    for (std::uint32_t i = 0; i + 1 < row; ++i) {
      const std::uint32_t a = j * row + i;
      for (std::uint32_t corner : {a, a + row, a + row + 1, a, a + row + 1, a + 1}) mesh->indices.push_back(corner);
    }
  mesh->Finish();
  return mesh;
}

inline std::shared_ptr<Material> MakeMaterial(std::string shader, int queue = 2000) {
  auto material = std::make_shared<Material>();
  material->shader = std::move(shader);
  material->queue = queue;
  return material;
}

// ---- models

struct TankModel {
  std::shared_ptr<Mesh> hull, turret, tracks;
};

inline TankModel MakeTank(std::uint32_t paint, std::uint32_t dark) {
  TankModel tank;
  Modeller m;
  m.Box({0, 0.85f, 0}, {1.05f, 0.35f, 2.7f}, dark, {0, 0.5f, 0.2f});
  m.Box({0, 1.32f, -0.1f}, {1.5f, 0.2f, 2.7f}, paint, {0.15f, 0.9f, 0.25f});
  m.Box({0, 1.56f, -1.9f}, {0.9f, 0.1f, 0.7f}, dark, {0.05f, 0.05f, 0.05f});
  for (float side : {-1.0f, 1.0f}) m.Box({side * 1.35f, 1.42f, 1.7f}, {0.12f, 0.1f, 0.1f}, Paint(0xF2E3B0));
  tank.hull = m.Take();
  m.Box({0, 0.3f, -0.15f}, {1.0f, 0.36f, 1.25f}, paint, {0.28f, 0.5f, 0.3f});
  m.Box({0, 0.25f, 1.15f}, {0.42f, 0.24f, 0.25f}, dark, {0.06f, 0.08f, 0});
  m.Tube({0, 0.28f, 1.2f}, {0, 0.32f, 4.1f}, 0.13f, 0.1f, 8, paint);
  m.Tube({0, 0.32f, 3.9f}, {0, 0.325f, 4.4f}, 0.17f, 0.17f, 8, dark);
  m.Tube({0.4f, 0.64f, -0.5f}, {0.4f, 0.8f, -0.5f}, 0.3f, 0.26f, 8, dark);
  m.Tube({-0.6f, 0.6f, -1.1f}, {-0.7f, 2.3f, -1.3f}, 0.025f, 0.012f, 4, dark);
  tank.turret = m.Take();
  for (float side : {-1.0f, 1.0f}) {
    m.Box({side * 1.3f, 0.95f, 0}, {0.28f, 0.13f, 2.6f}, Paint(0x3A3733), {0, 0.3f, 0.3f});
    m.Box({side * 1.3f, 0.2f, 0}, {0.28f, 0.16f, 2.1f}, Paint(0x34312E), {0, -0.6f, -0.6f});
    for (int i = 0; i < 6; ++i) {
      const float z = float(i) * 0.84f - 2.1f, inner = side * 1.15f, outer = side * 1.62f;
      m.Tube({inner, 0.52f, z}, {outer, 0.52f, z}, 0.4f, 0.36f, 10, Paint(0x55524B));
      m.Tube({outer, 0.52f, z}, {outer + side * 0.05f, 0.52f, z}, 0.16f, 0.12f, 6, paint);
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
    const float y = 1.2f + float(i) * 1.25f, wide = 1.9f - float(i) * 0.42f;
    m.Tube({0, y, 0}, {0.05f, y + 2.1f, 0}, wide, 0, 7, greens[i]);
  }
  return m.Take();
}

inline std::shared_ptr<Mesh> MakeOak(unsigned seed) {
  std::minstd_rand random(seed);
  Modeller m;
  m.Tube({0, -0.4f, 0}, {0.1f, 2.6f, 0}, 0.3f, 0.2f, 6, Paint(0x74593D));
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
    z < 0 ? m.Face({a, b, c}, wall) : m.Face({a, c, b}, wall);
    m.Box({0, 1.2f, z}, {0.6f, 1.1f, 0.06f}, beam);
    for (float x : {-1.9f, 1.9f}) m.Box({x, 2, z}, {0.5f, 0.55f, 0.06f}, Paint(0x5B7183));
  }
  for (float x : {-3.02f, 3.02f})
    for (float z : {-2.2f, 0.0f, 2.2f}) m.Box({x, 2, z}, {0.06f, 0.55f, 0.5f}, Paint(0x5B7183));
  m.Box({1.4f, 5.4f, 1.5f}, {0.4f, 0.9f, 0.4f}, Paint(0x8F6A58));
  return m.Take();
}

}  // namespace battle_scene
