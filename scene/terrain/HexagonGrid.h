#pragma once

#include "engine/terrain.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

// The cells of a map's ground, by which small scenery is stored and shown. The map tools use the same grid as the game.
// In spite of the name a cell is a square.
struct HexagonCellInfo {
  int GUID = 0;                         // 101 + row + 100 × column
  std::string ID;                       // the same as text, as map files write it
  engine::Vec3 Posision;                // its middle, on the ground
  float HexagonInnerRadius = 0;         // half its side
  engine::Bounds Bound;                 // as high as wide
  std::array<engine::Vec3, 5> Corners;  // the middle, then the corners, which are never outside the terrain

  bool Contains(engine::Vec3 point) const { return Bound.Holds(point); }
};

namespace HexagonTerrainHelper {

constexpr int CellCount(float TerrainSize) { return TerrainSize > 512 ? 21 : 10; }  // along the ground's width

// Row by row, from low x to high x. Every other row lacks its last cell; to cover the whole ground, enlarge it by
// `TerrainSizeEx`, half on each side. `TerrainBound` receives the area that the grid covers.
inline std::vector<HexagonCellInfo> GenerateHexagonTerrainCells(const engine::TerrainData& terrain,
                                                                engine::Vec3 position, engine::Bounds& TerrainBound,
                                                                engine::Vec3 TerrainSizeEx,
                                                                engine::Vec3 TerrainSizeExOffset) {
  using engine::Vec3;
  const Vec3 size = terrain.size + TerrainSizeEx, half{size.x / 2, size.y, size.z / 2};
  const Vec3 shift = TerrainSizeEx * 0.5f + TerrainSizeExOffset;
  const Vec3 origin{position.x - shift.x, 0, position.z - shift.z}, middle = origin + Vec3{half.x, 0, half.z};
  TerrainBound = {middle - half, middle + half};
  const int count = CellCount(size.x);
  const float r = size.x / float(count) / 2;

  std::vector<HexagonCellInfo> cells;
  for (int row = 0; row < count + 5; ++row)
    for (int column = 0; column < count + 1 - row % 2; ++column) {
      HexagonCellInfo cell;
      cell.GUID = 101 + row + 100 * column;
      cell.HexagonInnerRadius = r;
      cell.Posision = origin + Vec3{2 * r * float(column), 0, 2 * r * float(row)};
      cell.Posision.y = terrain.Height((cell.Posision.x - position.x) / terrain.size.x,
                                       (cell.Posision.z - position.z) / terrain.size.z);
      cell.Bound = {cell.Posision - engine::kOne * r, cell.Posision + engine::kOne * r};
      if (!cell.Bound.Touches(TerrainBound)) continue;
      cell.ID = std::to_string(cell.GUID);
      constexpr std::array<Vec3, 5> kSides{{{}, {1, 0, 1}, {-1, 0, -1}, {1, 0, -1}, {-1, 0, 1}}};
      std::ranges::transform(kSides, cell.Corners.begin(), [&](Vec3 side) {
        const Vec3 at = cell.Posision + side * r;
        return Vec3{std::clamp(at.x, TerrainBound.min.x, TerrainBound.max.x), at.y,
                    std::clamp(at.z, TerrainBound.min.z, TerrainBound.max.z)};
      });
      cells.push_back(std::move(cell));
    }
  return cells;
}

}  // namespace HexagonTerrainHelper
