/*
 * Checks the meshes of terrain patches against the heights they are made from, and the choice of
 * detail per patch. The ground has 129 samples a side, 2 units apart, flat but for a rough strip
 * over rows 45 to 83. The first tests call the mesh and error functions directly; the last one
 * counts the triangles that a renderer puts into the frame at several camera heights.
 */
#include "engine/render/terrain.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/terrain_mesh.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

// Flat, except for a rough strip in the middle.
std::shared_ptr<TerrainData> Ground() {
  auto data = std::make_shared<TerrainData>();
  data->side = 129;
  data->size = {256, 20, 256};
  for (int z = 0; z < data->side; ++z)
    for (int x = 0; x < data->side; ++x)
      data->heights.push_back(std::abs(z - 64) < 20 ? std::uint16_t((x * 7919 + z * 104729) % 9000) : 0);
  return data;
}

TEST(TerrainMeshes, MatchTheSampledHeights) {
  const auto data = Ground();
  const auto mesh = TerrainMesh(*data, 32, 64, 32, 1, 3);
  int up = 0;
  for (std::size_t i = 0; i < mesh->indices.size(); i += 3) {
    const auto corner = [&](std::size_t k) { return mesh->vertices[mesh->indices[i + k]].position; };
    const Vec3 a = corner(0), b = corner(1), c = corner(2), middle = (a + b + c) / 3, front = Cross(b - a, c - a);
    if (std::fabs(front.y) < 1e-3f) {  // the skirt faces outwards
      // The patch covers cells 32 to 64 in x and 64 to 96 in z, so its centre is at (48 × 2, 80 ×
      // 2) = (96, 160).
      EXPECT_GT(Dot(front, middle - Vec3{96, middle.y, 160}), 0);
      continue;
    }
    ++up;
    EXPECT_GT(front.y, 0);
    EXPECT_NEAR(middle.y, data->Height(middle.x / 256, middle.z / 256), 1e-3f);
  }
  // Two triangles for each of the 32 × 32 cells; the skirt was skipped above.
  EXPECT_EQ(up, 32 * 32 * 2);
}

TEST(TerrainMeshes, KnowHowCoarseTheyAre) {
  const auto data = Ground();
  EXPECT_EQ(TerrainError(*data, 0, 0, 32, 8), 0);
  // The patch is rough, but step 1 uses every sample and so loses nothing.
  EXPECT_EQ(TerrainError(*data, 0, 32, 32, 1), 0);
  EXPECT_GT(TerrainError(*data, 0, 32, 32, 2), 0.5f);
  data->heights.assign(data->heights.size(), 0);
  // A single peak at a sample that step 4 leaves out. The coarse mesh stays flat there and misses
  // the full height of 20.
  data->At(5, 7) = TerrainData::kFull;
  EXPECT_NEAR(TerrainError(*data, 0, 0, 32, 4), 20, 1e-3f);
}

TEST(TerrainRenderers, ShowNearRoughGroundInFull) {
  Engine engine;
  Ref<Camera> camera = Node::New("camera")->Add<Camera>();
  camera->Node().tag = "MainCamera";
  camera->Node().SetPose({128, 400, 128}, FromEuler({90, 0, 0}));
  camera->fov = 120;
  Ref<Node> node = Node::New("terrain");
  node->Add<Terrain>()->SetData(Ground());
  Ref<TerrainRenderer> renderer = node->Add<TerrainRenderer>();
  const auto triangles = [&](float height) {
    camera->Node().SetPosition({128, height, 128});
    engine.Step(0.1);
    std::size_t count = 0;
    for (const DrawItem& item : CurrentFrame().items) count += item.mesh->indices.size() / 3;
    return count;
  };
  // 16 patches of 4 × 4 squares with two triangles each, plus skirts of 4 squares along 4 sides:
  // 16 × (32 + 32) = 1024.
  const std::size_t coarse = 16 * (2 * 4 * 4 + 4 * 4 * 2);
  EXPECT_EQ(triangles(20000), 0u);  // beyond the far plane
  // The strip touches the two middle rows of patches, 8 of 16. These are shown in full, while the
  // flat ones stay coarse and keep the total below that of 16 full patches.
  EXPECT_GT(triangles(200), 8 * 32 * 32 * 2u);
  EXPECT_LT(triangles(200), 16 * 32 * 32 * 2u);
  renderer->pixelError = 5000;
  EXPECT_EQ(triangles(400), coarse);

  node->Get<Terrain>()->SetData(nullptr);
  EXPECT_EQ(triangles(400), 0u);
}

}  // namespace
}  // namespace engine
