#pragma once

#include "engine/assets/asset.h"
#include "engine/physics/query.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// One kind of ground: a picture that repeats.
struct TerrainLayer {
  std::shared_ptr<const Texture> picture;
  float tile = 8;  // metres that one copy covers
  static void Describe(auto& v) {
    v("picture", &TerrainLayer::picture);
    v("tile", &TerrainLayer::tile);
  }
};

// A square of ground: heights on a regular grid, and its surface. Each square between four heights is split along its
// diagonal from low x and z to high x and z; samples, rays and the drawn mesh all follow this split.
struct TerrainData : Asset {
  static const AssetKind kKind;
  static constexpr std::uint16_t kFull = 0xFFFF;  // the stored number of the full height

  int side = 0;                        // heights along one edge: a power of two, plus one
  Vec3 size;                           // width, full height and depth in metres
  std::vector<std::uint16_t> heights;  // rows along x, from low z to high z
  std::vector<TerrainLayer> layers;    // up to 4
  // How much there is of each layer: red, green, blue, alpha; over the whole ground.
  std::shared_ptr<const Texture> splat;

  int Cells() const { return side - 1; }  // along one edge
  Vec3 Step() const { return {size.x / float(Cells()), size.y / float(kFull), size.z / float(Cells())}; }
  std::uint16_t& At(int x, int z) { return heights[std::size_t(z * side + x)]; }
  std::uint16_t At(int x, int z) const { return heights[std::size_t(z * side + x)]; }
  Vec3 Point(int x, int z) const { return Scale({float(x), float(At(x, z)), float(z)}, Step()); }

  // At fractions of width and depth; beyond the edge as on it.
  float Height(float u, float v) const;
  Vec3 Normal(float u, float v) const;  // smooth
  Vec3 Normal(int x, int z) const;      // at one of the heights
};

// Ground in a scene, from its node's position towards +x and +z. It doesn't turn or stretch with its node.
class Terrain : public Collider {
public:
  static constexpr std::string_view kName = "Terrain";
  int lightmap = -1;  // of the scene's; its area holds this terrain's part of it
  Vec4 lightmapArea{1, 1, 0, 0};
  static void Describe(auto& v) {
    v("data", &Terrain::data_);
    v("lightmap", &Terrain::lightmap);
    v("lightmapArea", &Terrain::lightmapArea);
  }

  const std::shared_ptr<const TerrainData>& Data() const { return data_; }
  void SetData(std::shared_ptr<const TerrainData> data) {
    data_ = std::move(data);
    FormChanged();
  }

  // Under or over a point of the world; the height counts from the terrain's own position.
  float Height(Vec3 world) const;
  Vec3 Normal(Vec3 world) const;

  // The ground of the running scene: the terrain that was switched on first.
  static Ref<Terrain> Active();

  void OnEnable() override;
  void OnDisable() override;

private:
  std::shared_ptr<const physics::Shape> MakeShape(Vec3 scale) const override;
  Pose Place() const override;
  Vec2 Fractions(Vec3 world) const;
  std::shared_ptr<const TerrainData> data_;
};

}  // namespace engine
