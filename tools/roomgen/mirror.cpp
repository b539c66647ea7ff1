/*
 * Draws a reflection map by sending one ray per pixel from a place in the room and taking the mean
 * colour of the triangle that it meets, so the vertex colours must be baked before.
 */
#include "tools/roomgen/mirror.h"

#include "tools/modelling/picture.h"
#include "tools/roomgen/rays.h"

#include <cmath>

namespace roomgen {

using namespace engine;

Texture Mirrored(std::span<const Surface> room, Vec3 at, float turn) {
  std::vector<std::array<Vec3, 3>> triangles;
  std::vector<Color> colors;
  for (const auto& [mesh, grain, shades] : room)
    for (std::size_t i = 0; shades && i < mesh->indices.size(); i += 3) {
      std::array<Vec3, 3> corners;
      Color color{0, 0, 0, 0};
      for (std::size_t corner = 0; corner < 3; ++corner) {
        const Vertex& vertex = mesh->vertices[mesh->indices[i + corner]];
        corners[corner] = vertex.position;
        const auto part = [&](int shift) { return float(vertex.color >> shift & 255) / (255 * 3); };
        color = {color.r + part(0), color.g + part(8), color.b + part(16), 0};
      }
      triangles.push_back(corners);
      colors.push_back(color);
    }
  const RayScene rays(triangles);
  const Quat back = FromEuler({0, -turn, 0});
  constexpr int kSize = 256;
  constexpr float kFar = 100;
  return modelling::MakePicture(kSize, kSize, [&](float u, float v) {
    // The picture's centre looks up, and the circle of radius 0.5 looks down, as does everything
    // outside it. At radius 0.25, y is 0.5 and the horizontal part 0.866.
    const float x = u - 0.5f, z = v - 0.5f, y = std::max(-1.f, 1 - 8 * (x * x + z * z)),
                side = 2 * std::sqrt(2 + 2 * y);
    // The small offset avoids parts of exactly 0 at the centre, since Walk divides by them.
    const auto hit = rays.Nearest(at, back * Normalize(Vec3{x * side, y, z * side} + Vec3{1e-4f, 1e-4f, 1e-4f}), kFar);
    return hit.distance < kFar ? colors[hit.triangle] : Color{0, 0, 0, 0};
  });
}

}  // namespace roomgen
