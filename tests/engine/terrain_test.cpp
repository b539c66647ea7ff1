/*
 * Compares the heights that a terrain reports with what rays, overlaps and penetration find on it,
 * and reads terrains from files. Most grounds are random samples from a generator with a fixed
 * seed, so a failure can be repeated. Hills makes the samples, Place puts them on a node, and the
 * node's position is the low corner of the ground, not its centre.
 */
#include "engine/terrain.h"

#include "engine/components.h"
#include "tests/engine/assets/files.h"

#include <random>

namespace engine {
namespace {

struct Grounds : testing::Test {
  Engine engine;
  std::mt19937 bits{3};
  // The upper 24 bits fit a float exactly, so the fraction runs from 0 to just below 1.
  float Random(float low, float high) { return low + (high - low) * float(bits() >> 8) / float(1 << 24); }

  // 33 samples a side make 32 squares, here 4 by 2 metres each; there must be side * side heights.
  std::shared_ptr<TerrainData> Hills(int side = 33, Vec3 size = {128, 20, 64}) {
    auto data = std::make_shared<TerrainData>();
    data->side = side;
    data->size = size;
    for (int i = 0; i < side * side; ++i) data->heights.push_back(std::uint16_t(bits()));
    return data;
  }
  Ref<Terrain> Place(std::shared_ptr<const TerrainData> data, Vec3 at) {
    Ref<Terrain> terrain = Node::New("ground")->Add<Terrain>();
    terrain->SetData(std::move(data));
    terrain->Node().SetPose(at, FromEuler({0, 30, 0}));  // terrains ignore rotation
    return terrain;
  }
};

TEST_F(Grounds, CutTheirSquaresFromLowToHigh) {
  // A full sample stands for 655.35 metres, so one step is a centimetre and the 100 below is one
  // metre. Height takes fractions of the whole side: 0.375 and 0.125 lie at 0.75 and 0.25 in the
  // first square, where the triangle gives 0.75 - 0.25 = 0.5. Places outside count as the nearest
  // edge.
  auto data = Hills(3, {2, 655.35f, 2});
  data->heights.assign(9, 0);
  data->At(1, 0) = 100;                              // one metre
  EXPECT_NEAR(data->Height(0.25f, 0.25f), 0, 1e-5);  // the diagonal
  EXPECT_NEAR(data->Height(0.375f, 0.125f), 0.5f, 1e-5);
  EXPECT_NEAR(data->Height(0.125f, 0.375f), 0, 1e-5);
  EXPECT_NEAR(data->Height(2, -1), 0, 1e-5);
  EXPECT_NEAR(data->Height(0.5f, -1), 1, 1e-5);
  EXPECT_NEAR(data->Height(std::numeric_limits<float>::quiet_NaN(), -1), 0, 1e-5);
}

// Otherwise vehicles would sink into the ground or float.
TEST_F(Grounds, GiveRaysTheHeightsThatTheySample) {
  const Vec3 at{-50, 7, 300};
  Ref<Terrain> ground = Place(Hills(), at);
  EXPECT_EQ(Terrain::Active(), ground);
  for (int i = 0; i < 2000; ++i) {
    Vec3 from = at + Vec3{Random(0, 128), 30, Random(0, 64)};
    // Every fourth ray starts at a multiple of 16 metres, which is also one of the 4 metre seams;
    // i = 36 gives 4 * 4 = 16.
    if (i % 4 == 0) from.x = at.x + float(i % 32 * 4);  // also on the seams between squares
    RayHit hit;
    ASSERT_TRUE(Raycast(from, -kUp, 1000, ~0u, &hit)) << from.x << ' ' << from.z;
    EXPECT_NEAR(hit.point.y, at.y + ground->Height(from), 2e-3);
    // The ground is met only from above: a ray from below passes through.
    EXPECT_FALSE(Raycast({from.x, at.y - 1, from.z}, kUp, 1000, ~0u));
  }
  EXPECT_FALSE(Raycast(at + Vec3{-0.1f, 30, 5}, -kUp, 1000, ~0u));
}

TEST_F(Grounds, StopSlantedRaysAtTheFirstSlope) {
  Ref<Terrain> ground = Place(Hills(), {});
  int hits = 0;
  for (int i = 0; i < 500; ++i) {
    const Vec3 from{Random(0, 128), Random(20, 30), Random(0, 64)},
        to{Random(-30, 160), Random(-2, 20), Random(-30, 90)};
    RayHit hit;
    const bool found = Linecast(from, to, ~0u, &hit);
    hits += found;
    // The stretch that must be clear: up to the hit, or the whole line if nothing was hit.
    const float length = Distance(from, to), free = found ? hit.distance : length;
    if (found) {
      EXPECT_NEAR(hit.point.y, ground->Height(hit.point), 0.01f);
    }
    for (float t = 0.1f; t < free - 0.05f; t += 0.1f) {
      const Vec3 p = from + (to - from) * (t / length);
      // Beyond the edge Height still answers with the edge's value, so the comparison would mean
      // nothing. The line starts inside the rectangle and can't come back once it has left.
      if (p.x < 0 || p.z < 0 || p.x > 128 || p.z > 64) break;
      ASSERT_GT(p.y, ground->Height(p) - 0.01f);
    }
  }
  // Makes sure that the checks above saw plenty of real hits.
  EXPECT_GT(hits, 200);
}

TEST_F(Grounds, AreFeltByOverlapsAndPenetration) {
  auto data = Hills();
  for (auto& height : data->heights) height = TerrainData::kFull / 2;
  Ref<Terrain> ground = Place(data, {0, 5, 0});  // flat at 15
  std::array<Ref<Collider>, 2> found;
  // The centre is 2 metres above the ground, between the two radii.
  EXPECT_EQ(OverlapSphere({30, 17, 30}, 1.9f, ~0u, found), 0u);
  EXPECT_EQ(OverlapSphere({30, 17, 30}, 2.1f, ~0u, found), 1u);
  Ref<BoxCollider> box = Node::New()->Add<BoxCollider>();
  // The poses are passed in, so the box's own node needn't be moved. The box reaches 0.5 below its
  // centre, to 14.75, which is 0.25 under the ground.
  const auto push = Penetration(*box, {{30, 15.25f, 30}, {}}, *ground, {{0, 5, 0}, {}});
  ASSERT_TRUE(push);
  EXPECT_NEAR(push->depth, 0.25f, 1e-3);
  EXPECT_GT(push->direction.y, 0.999f);
  EXPECT_NEAR(ground->WorldBounds().max.y, 15, 1e-3);
}

struct GroundFiles : AssetTest {};

TEST_F(GroundFiles, AreReadIntoAScene) {
  RegisterEngineComponents();
  Write("Hill.terrain.json", R"({"size": [20, 655.35, 20], "layers": [{"tile": 4}]})");
  // The length is given because the zeros would otherwise end the string. 18 bytes are nine
  // samples of two bytes, a ground of 3 by 3.
  Write("Hill.heights", std::string_view("\0\0\0\0\0\0\0\0\x10\x27\0\0\0\0\0\0\0\0", 18));
  Write("Cut.terrain.json", R"({"size": [20, 10, 20]})");
  // Three samples don't make a square, so the file can't be used as it is.
  Write("Cut.heights", std::string_view("\0\0\0\0\0\0", 6));
  Write("Map.node.json", R"({"components": {"Terrain": {"data": "Hill"}, "TerrainRenderer": {}}})");
  Open();
  const Ref<Node> map = Clone(*assets::Load<NodeTemplate>("Map")->Root());
  EXPECT_EQ(Terrain::Active()->Height({10, 0, 10}), 100);
  EXPECT_EQ(Terrain::Active()->Data()->layers.at(0).tile, 4);
  RayHit hit;
  EXPECT_TRUE(Raycast({10, 200, 10}, {0, -1, 0}, 500, ~0u, &hit));
  EXPECT_NEAR(hit.distance, 100, 1e-3f);
  EXPECT_EQ(assets::Load<TerrainData>("Cut")->side, 2);  // a plain one
}

}  // namespace
}  // namespace engine
