/*
 * Keeps ground heights in two forms. TerrainHeightMapIns takes them from the engine's terrain as
 * 16-bit fractions of its full height; SampleHeight turns a world position into fractions of the
 * map and blends the stored samples around it. HeightMap decodes world heights from bytes and
 * derives normals from them. In both, x is the outer index and z the inner one, and an empty list
 * of samples makes the queries fall back to a default.
 */
#include "scene/terrain/HeightMap.h"

#include "engine/node.h"
#include "engine/terrain.h"

#include <algorithm>

using engine::Vec3;

namespace {

constexpr float kMaxHeight = 32766;  // stored value of the full height
constexpr int kLargest = 513;        // samples along an edge; of larger maps every second one is taken

}  // namespace

void TerrainHeightMapIns::SetupHeightmapHelper(const engine::Terrain& terrain) {
  const engine::TerrainData& data = *terrain.Data();
  const int step = data.side > kLargest ? 2 : 1;
  // Must equal the number of steps in the loops below: a side of 1025 gives 513, one of 514 gives
  // 257.
  HeightmapWidth = HeightmapHeight = (data.side - 1) / step + 1;
  HeightmapScale = {data.Step().x, data.size.y / kMaxHeight, data.Step().z};
  TerrainSize = data.size;
  TerrainPosition = terrain.Node().Position();
  Heights.clear();
  for (int x = 0; x < data.side; x += step)
    for (int z = 0; z < data.side; z += step)
      Heights.push_back(std::int16_t(float(data.At(x, z)) / float(data.kFull) * kMaxHeight));
}

float TerrainHeightMapIns::GetHeight(int x, int z) const {
  // Callers ask for x + 1 and z + 1 even on the last edge, where the edge sample is repeated.
  x = std::clamp(x, 0, HeightmapWidth - 1);
  z = std::clamp(z, 0, HeightmapHeight - 1);
  return float(Heights[std::size_t(x * HeightmapHeight + z)]) * HeightmapScale.y;
}

// Squares are split into triangles in the same way as in the terrain.
float TerrainHeightMapIns::GetInterpolatedHeight(float u, float v) const {
  const float fx = float(HeightmapWidth - 1) * u, fz = float(HeightmapHeight - 1) * v;
  const int x = int(fx), z = int(fz);
  const float dx = fx - float(x), dz = fz - float(z), low = GetHeight(x, z), high = GetHeight(x + 1, z + 1);
  // The diagonal runs from low to high. With dx 0.75, dz 0.25, low 10, corner 14 and high 16 the
  // height is 10 + 0.75 × 4 + 0.25 × 2 = 13.5.
  if (dx > dz) {
    const float corner = GetHeight(x + 1, z);
    return low + dx * (corner - low) + dz * (high - corner);
  }
  const float corner = GetHeight(x, z + 1);
  return low + dx * (high - corner) + dz * (corner - low);
}

float TerrainHeightMapIns::SampleHeight(float WX, float WY, float WZ) const {
  const float u = (WX - TerrainPosition.x) / TerrainSize.x, v = (WZ - TerrainPosition.z) / TerrainSize.z;
  const bool inside = u >= 0 && u <= 1 && v >= 0 && v <= 1;
  // Without samples the clamp in GetHeight would have an upper limit of -1, which std::clamp
  // doesn't allow.
  return inside && !Heights.empty() ? GetInterpolatedHeight(u, v) : WY;
}

// ---- HeightMap: reading

HeightMap::HeightMap(ByteView buffer) {
  try {
    Read(buffer);
  } catch (const std::out_of_range&) {
    data.clear();
  }
  if (data.empty()) MD5Value.clear();
}

void HeightMap::Read(ByteView buffer) {
  std::size_t at = 4;  // skips an unused number
  MD5Value = ByteUtil::ToUTF8String(buffer, at);
  ByteUtil::Take(buffer, at, 1);
  width = ByteUtil::BytesToInt(buffer, at);
  height = ByteUtil::BytesToInt(buffer, at);
  for (float* value : {&wCell, &hCell, &wStart, &hStart}) *value = ByteUtil::BytesToFloat(buffer, at);
  const std::int64_t count = ByteUtil::BytesToInt(buffer, at);
  // The product is taken in 64 bits, as two large sides would overflow an int. Returning here
  // leaves `data` empty, which marks the map as unreadable.
  if (width <= 0 || height <= 0 || wCell == 0 || hCell == 0 || count != std::int64_t(width) * height) return;
  ByteView samples = ByteUtil::Take(buffer, at, std::size_t(count) * sizeof(float));
  data.resize(std::size_t(count));
  std::memcpy(data.data(), samples.data(), samples.size());
}

Vec3 HeightMap::Point(int a, int b) const {
  return {wStart + float(a) * wCell, data[std::size_t(a * height + b)], hStart + float(b) * hCell};
}

Vec3 HeightMap::GetNormal(Vec3 pos) const {
  const float x = (pos.x - wStart) / wCell, z = (pos.z - hStart) / hCell;
  // The upper limits are strict because a + 1 and b + 1 must exist. Written as a negation, the
  // test also turns away NaN.
  if (data.empty() || !(x >= 0 && x < float(width - 1) && z >= 0 && z < float(height - 1))) return engine::kUp;
  const int a = int(x), b = int(z);
  const Vec3 low = Point(a, b), high = Point(a + 1, b + 1);
  const auto normal = [](Vec3 p0, Vec3 p1, Vec3 p2) {
    return Normalize(Cross(Normalize(p1 - p0), Normalize(p2 - p0)));
  };
  // Both triangles are wound so that their normals point down, hence the minus. The whole square
  // shares this one normal.
  return -Normalize(normal(Point(a + 1, b), high, low) + normal(high, Point(a, b + 1), low));
}
