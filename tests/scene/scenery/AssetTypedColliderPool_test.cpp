#include "scene/scenery/AssetTypedColliderPool.h"

#include "tests/scene/SceneTest.h"

namespace {

struct ColliderPool : SceneTest {
  // One update with trunks at these x positions, which are also their IDs.
  void Cycle(std::vector<int> places) {
    for (int x : places)
      pool.EnableCollider({.Id = x, .Layer = 3, .WorldPos = {float(x), 0, 0}, .ColliderSize = {1, 4, 1}, .Scale = 2});
    pool.UpdateTypedColliderPool();
  }
  static bool Hit(float x) { return engine::Raycast({x, 3, -10}, engine::kForward, 20, engine::Layers(3)); }

  Ref<engine::Node> root = engine::Node::New("TreeCollisionRoot");
  AssetTypedColliderPool pool{root};
};

TEST_F(ColliderPool, KeepsOnlyTheRequestedColliders) {
  Cycle({10, 20, 20});
  EXPECT_EQ(pool.VisibleColliderCount(), 2u);
  EXPECT_TRUE(Hit(10.9f));  // its size is scaled by 2
  EXPECT_FALSE(Hit(11.1f));

  Cycle({20, 30});
  EXPECT_FALSE(Hit(10));
  EXPECT_TRUE(Hit(20));
  EXPECT_TRUE(Hit(30));
  EXPECT_EQ(root->Children().size(), 2u);  // the collider from 10 was moved to 30

  Cycle({});
  EXPECT_FALSE(Hit(20));
  EXPECT_EQ(pool.RecycleCount(), 2u);
}

TEST_F(ColliderPool, SurvivesCollidersThatWereDestroyedWithTheScene) {
  Cycle({10, 20});
  Cycle({10});
  while (!root->Children().empty()) engine::DestroyNow(Ref(root->Children().front()));
  Cycle({10, 20});
  EXPECT_TRUE(Hit(10));
  EXPECT_TRUE(Hit(20));
}

}  // namespace
