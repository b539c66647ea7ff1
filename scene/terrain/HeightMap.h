#pragma once

#include "base/Bytes.h"
#include "engine/assets/asset.h"
#include "engine/math/types.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Terrain;
}

// The heights of a map's ground, separate from the terrain and in half as much memory. Any thread may read them:
// scenery is placed on the ground while the game runs.
struct TerrainHeightMapIns : engine::Asset {
  int HeightmapWidth = 0, HeightmapHeight = 0;               // samples along x and z
  engine::Vec3 HeightmapScale = engine::kOne;                // y: metres for each stored unit
  engine::Vec3 TerrainSize = engine::kOne, TerrainPosition;  // metres
  std::vector<std::int16_t> Heights;                         // rows along z, from low x to high x
  static void Describe(auto& v) {
    using H = TerrainHeightMapIns;
    v("HeightmapWidth", &H::HeightmapWidth);
    v("HeightmapHeight", &H::HeightmapHeight);
    v("HeightmapScale", &H::HeightmapScale);
    v("TerrainSize", &H::TerrainSize);
    v("TerrainPosition", &H::TerrainPosition);
    v("Heights", &H::Heights);
  }

  // Takes every second height of grids larger than 513.
  void SetupHeightmapHelper(const engine::Terrain& terrain);

  // Above the terrain's own position; beside the map the height that was given.
  float SampleHeight(float WX, float WY, float WZ) const;

private:
  float GetHeight(int x, int z) const;
  float GetInterpolatedHeight(float u, float v) const;
};

// World heights on a grid, as in the maps of other programs.
struct HeightMap {
  int width = 0, height = 0;     // samples along x and z
  float wCell = 0, hCell = 0;    // metres between them
  float wStart = 0, hStart = 0;  // position of the first one
  std::vector<float> data;       // rows along z; none when the bytes were damaged
  std::string MD5Value;          // of its source; unused

  HeightMap() = default;
  explicit HeightMap(ByteView buffer);

  // ---- Nothing in the game calls what follows.
  engine::Vec3 GetNormal(engine::Vec3 pos) const;  // upright beside the grid

private:
  void Read(ByteView buffer);
  engine::Vec3 Point(int a, int b) const;
};
