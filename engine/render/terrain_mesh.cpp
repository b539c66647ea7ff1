/*
 * Makes the mesh for one square piece of terrain at a chosen coarseness, and measures how far such
 * a mesh strays from the full heights. Both cut each square along the same diagonal, from its low
 * corner to its high one; change one without the other and the measured error no longer fits what
 * is drawn.
 */
#include "engine/render/terrain_mesh.h"

#include <algorithm>

namespace engine {
namespace {

// Adds vertical walls around the piece, facing outwards, which hide gaps to pieces with less detail. They run along the
// low z edge, the high x edge, and back.
void AddSkirt(Mesh& mesh, int side, float depth) {
  const std::uint32_t last = std::uint32_t(side - 1), row = std::uint32_t(side);
  std::vector<std::uint32_t> rim;
  // Each edge leaves out its last vertex, with which the next edge begins. With a side of 3 the
  // rim is 0, 1, 2, 5, 8, 7, 6, 3.
  for (std::uint32_t i = 0; i < last; ++i) rim.push_back(i);
  for (std::uint32_t i = 0; i < last; ++i) rim.push_back(i * row + last);
  for (std::uint32_t i = last; i > 0; --i) rim.push_back(last * row + i);
  for (std::uint32_t i = last; i > 0; --i) rim.push_back(i * row);

  const auto first = std::uint32_t(mesh.vertices.size()), count = std::uint32_t(rim.size());
  for (const std::uint32_t top : rim) {
    // The lowered copy keeps the normal and texture coordinates, so the wall looks like the ground
    // above it.
    mesh.vertices.push_back(mesh.vertices[top]);
    mesh.vertices.back().position.y -= depth;
  }
  for (std::uint32_t i = 0; i < count; ++i) {
    // The last wall ends at the first rim vertex, which closes the ring.
    const std::uint32_t next = (i + 1) % count;
    for (const std::uint32_t corner : {first + i, rim[i], rim[next], first + i, rim[next], first + next})
      mesh.indices.push_back(corner);
  }
}

}  // namespace

std::shared_ptr<Mesh> TerrainMesh(const TerrainData& data, int x, int z, int cells, int step, float skirt) {
  auto mesh = std::make_shared<Mesh>();
  mesh->name = "Terrain";
  // 32 cells with a step of 4 give 9 vertices a side. The step must divide the cells, or the piece
  // ends short of its far edges.
  const int side = cells / step + 1;
  for (int row = 0; row < side; ++row)
    for (int column = 0; column < side; ++column) {
      const int atX = x + column * step, atZ = z + row * step;
      const Vec2 uv{float(atX) / float(data.Cells()), float(atZ) / float(data.Cells())};
      mesh->vertices.push_back({data.Point(atX, atZ), data.Normal(atX, atZ), uv, uv});
    }
  const auto at = [side](int column, int row) { return std::uint32_t(row * side + column); };
  for (int row = 0; row + 1 < side; ++row)
    for (int column = 0; column + 1 < side; ++column) {
      const std::uint32_t low = at(column, row), high = at(column + 1, row + 1);
      for (const std::uint32_t corner : {low, at(column, row + 1), high, low, high, at(column + 1, row)})
        mesh->indices.push_back(corner);
    }
  AddSkirt(*mesh, side, skirt);
  mesh->Finish();
  return mesh;
}

float TerrainError(const TerrainData& data, int x, int z, int cells, int step) {
  float most = 0;
  for (int dz = 0; dz <= cells; ++dz)
    for (int dx = 0; dx <= cells; ++dx) {
      // The coarse square that contains this point, cut along its diagonal like the detailed ones.
      const int left = x + std::min(dx / step * step, cells - step), low = z + std::min(dz / step * step, cells - step);
      // Points on the far edge belong to the last square: with 32 cells, a step of 8 and dx 32,
      // left is 24 cells into the piece and u is 1.
      const float u = float(x + dx - left) / float(step), v = float(z + dz - low) / float(step);
      const auto height = [&](int i, int j) { return float(data.At(left + i * step, low + j * step)); };
      const float corner = u > v ? height(1, 0) : height(0, 1), a = height(0, 0), b = height(1, 1);
      // Follows the triangle's slope along one axis, then the other. With a = 0, corner = 4, b =
      // 8, u = 0.75 and v = 0.25 the height is 3 + 1 = 4.
      const float coarse = u > v ? a + u * (corner - a) + v * (b - corner) : a + v * (corner - a) + u * (b - corner);
      most = std::max(most, std::fabs(coarse - float(data.At(x + dx, z + dz))));
    }
  // Heights were compared in stored units; this makes them metres.
  return most * data.Step().y;
}

}  // namespace engine
