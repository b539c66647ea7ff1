/*
 * Feeds seeded pseudo-random places to three ground sampling calls and folds their results into
 * one number that must stay the same. The generator supplies the heights, then the boxes on three
 * layers, then the sampled places, so one draw more or fewer shifts everything after it. The final
 * number covers the results as a whole and doesn't tell which call changed.
 */
#include "core/util/Random.h"
#include "engine/physics/query.h"
#include "engine/terrain.h"
#include "scene/GameActor.h"
#include "tests/Digest.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;

// The calculations that battles use; see tests/engine/same_bits_test.cpp.
TEST(SameBits, OfGroundSamples) {
  TestGame game;
  Rand random(7);
  auto data = std::make_shared<engine::TerrainData>();
  data->side = 33;
  data->size = {200, 40, 200};
  for (int i = 0; i < 33 * 33; ++i) data->heights.push_back(std::uint16_t(random.Get()));
  const auto add = [](int layer) {
    const auto node = engine::Node::New();
    node->SetLayer(layer);
    return node;
  };
  add(GameActor::LAYER_TERRAIN)->Add<engine::Terrain>()->SetData(data);
  for (const int layer : {GameActor::LAYER_BUNKER, GameActor::LAYER_BRIDGE, GameActor::LAYER_JUMP})
    for (int i = 0; i < 60; ++i) {
      const auto node = add(layer);
      const float x = random.GetFloat() * 200, y = random.GetFloat() * 40, z = random.GetFloat() * 200;
      node->SetPose({x, y, z}, engine::FromEuler({30 * random.GetSignedFloat(), 360 * random.GetFloat(), 0}));
      node->Add<engine::BoxCollider>()->SetSize({12, 1, 20});
    }
  GameActor::SetSceneColliders(true, true);

  Digest digest;
  for (int i = 0; i < 5000; ++i) {
    const float x = random.GetFloat() * 200, y = random.GetFloat() * 40, z = random.GetFloat() * 200;
    Vec3 pos, normal;
    float height = 0, revised = 0;
    // The pair (i % 2, i % 3) runs through (0, 0), (1, 1), (0, 2), (1, 0), (0, 1) and (1, 2)
    // before it repeats.
    GameActor::SampleTerrainHeight({x, y, z}, height, 0.1f, i % 2, i % 3);
    GameActor::SampleTerrainPosAndNormal({x, y, z}, pos, normal, i % 2);
    GameActor::SmpleTerrainBunkerHeightRevise({x, y, z}, {x + 9, y - 4, z - 7}, revised);
    digest.Add(height);
    digest.Add(revised);
    digest.Add(pos);
    digest.Add(normal);
  }
  EXPECT_EQ(digest.Value(), 3892620535623919377u);
}

}  // namespace
