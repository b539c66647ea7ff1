/*
 * Samples the height of the ground under vehicles, from flat terrain with boxes on different
 * layers and from a real map. GameActor's static functions choose between the terrain and the
 * colliders above it, by layer, reach and what the caller asks for. SetSceneColliders changes what
 * they consider, so the fixture sets it before each test and the calls that follow depend on it.
 */
#include "engine/physics/query.h"
#include "engine/terrain.h"
#include "scene/GameActor.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Vec3;

// Flat ground at 10 m, with solid boxes on it.
struct Ground : SceneTest {
  Ground() {
    auto data = std::make_shared<engine::TerrainData>();
    data->side = 3;
    data->size = {100, 20, 100};
    // Nine samples make a 3 by 3 grid. Half of the full value, at a size of 20 m, is 10 m.
    data->heights.assign(9, engine::TerrainData::kFull / 2 + 1);
    Add("Terrain", GameActor::LAYER_TERRAIN)->Add<engine::Terrain>()->SetData(data);
    GameActor::SetSceneColliders(true, true);
  }
  static void Box(int layer, float x, float top) {
    // The centre is half a metre below the top, so that the upper face lies exactly at it. Each
    // box reaches 4 m to both sides, which keeps boxes 10 m apart from touching.
    Add("Box", layer, {x, top - 0.5f, 50})->Add<engine::BoxCollider>()->SetSize({8, 1, 8});
  }
  static float Height(float x, float y, bool bunker, bool jump) {
    float height = -1;
    EXPECT_TRUE(GameActor::SampleTerrainHeight({x, y, 50}, height, 0, bunker, jump));
    // Rounded to centimetres, so that the tests can compare with whole numbers.
    return std::round(height * 100) / 100;
  }
};

TEST_F(Ground, IsTheHighestRelevantSurface) {
  Box(GameActor::LAYER_BRIDGE, 10, 14);
  Box(GameActor::LAYER_BRIDGE, 20, 9);  // below the ground
  Box(GameActor::LAYER_BUNKER, 30, 13);
  Box(GameActor::LAYER_JUMP, 40, 12);
  Box(GameActor::LAYER_TERRAIN_BUNKER, 50, 11);

  EXPECT_EQ(Height(10, 12, false, false), 14);
  EXPECT_EQ(Height(10, 8, false, false), 10) << "the deck is out of reach, more than 5 m above";
  EXPECT_EQ(Height(20, 12, false, false), 10);
  EXPECT_EQ(Height(30, 12, false, true), 10);
  EXPECT_EQ(Height(30, 12, true, false), 13);
  EXPECT_EQ(Height(40, 12, true, false), 10);
  EXPECT_EQ(Height(40, 12, true, true), 12);
  EXPECT_EQ(Height(50, 12, true, true), 10);

  float height = 0;
  EXPECT_TRUE(GameActor::SampleTerrainBunkerHeight({50, 12, 50}, height, 0.5f));
  // The box's 11 m plus the offset of 0.5.
  EXPECT_FLOAT_EQ(height, 11.5f);
  height = 25;
  EXPECT_TRUE(GameActor::SampleTerrainBunkerHeight({70, 12, 50}, height, 0));
  EXPECT_EQ(height, 25) << "the terrain can only raise it";

  Vec3 pos, normal;
  EXPECT_TRUE(GameActor::SampleTerrainPosAndNormal({40, 12, 50}, pos, normal, false));
  EXPECT_EQ(pos, (Vec3{40, 12, 50}));
  // Starting below the ground still finds the surface above.
  EXPECT_TRUE(GameActor::SampleTerrainPosAndNormal({70, 3, 50}, pos, normal, false));
  EXPECT_NEAR(pos.y, 10, 0.01f);
  EXPECT_EQ(normal, engine::kUp);

  // Without scene colliders the bridge needs the bunker flag, and the ramp doesn't count even when
  // asked for.
  GameActor::SetSceneColliders(false, false);
  EXPECT_EQ(Height(10, 12, false, true), 10);
  EXPECT_EQ(Height(10, 12, true, true), 14) << "cover and bridges only count on request";
  EXPECT_EQ(Height(40, 12, true, true), 10);
}

TEST_F(Ground, KeepsAReportedPositionOnTheBridge) {
  Box(GameActor::LAYER_BRIDGE, 20, 14);
  const auto revised = [](Vec3 from, Vec3 to) {
    float height = 0;
    // The sign tells whether the position was corrected: 14 means moved onto the bridge, -10 means
    // left on the ground.
    return GameActor::SmpleTerrainBunkerHeightRevise(from, to, height) ? height : -height;
  };
  EXPECT_FLOAT_EQ(revised({14, 15, 50}, {20, 10, 50}), 14);
  EXPECT_FLOAT_EQ(revised({14, 10.1f, 50}, {20, 10, 50}), -10) << "no correction at the same height";
  // 20.5 m from the target, while the first case is only 6 m away.
  EXPECT_FLOAT_EQ(revised({40.5f, 15, 50}, {20, 10, 50}), -10) << "too far";
  EXPECT_FLOAT_EQ(revised({60, 15, 50}, {66, 10, 50}), -10) << "no bridge on the way";
}

// On the same layers, the first hit of a ray from above must equal the sampled height, wherever a vehicle can stand.
TEST_F(SceneTest, GroundOfAMapIsWhereItsCollidersAre) {
  Open("ProvingGround");
  // Must match the flags of the sampling below, which leaves out bunkers and includes ramps.
  const engine::LayerMask mask =
      engine::Layers(GameActor::LAYER_TERRAIN, GameActor::LAYER_BRIDGE, GameActor::LAYER_JUMP);
  int onGround = 0, above = 0;
  for (float x = 1; x < 400; x += 2.3f)
    for (float z = 1; z < 400; z += 2.3f) {
      engine::RayHit hit;
      ASSERT_TRUE(engine::Raycast({x, 100, z}, -engine::kUp, 200, mask, &hit));
      Vec3 pos, normal;
      float height = 0;
      ASSERT_TRUE(GameActor::SampleTerrainHeight(hit.point, height, 0, false, true));
      ASSERT_TRUE(GameActor::SampleTerrainPosAndNormal(hit.point, pos, normal, false));
      ASSERT_NEAR(height, hit.point.y, 0.01f) << x << " " << z;
      ASSERT_NEAR(pos.y, height, 0.001f);
      ASSERT_NEAR(Length(normal), 1, 1e-4f);
      ++(hit.collider->Node().Layer() == GameActor::LAYER_TERRAIN ? onGround : above);
    }
  // The grid has 174 * 174 = 30276 points, so most of them must hit bare terrain.
  EXPECT_GT(onGround, 25000);
  EXPECT_GT(above, 20) << "the map has bridges and ramps";
}

}  // namespace
