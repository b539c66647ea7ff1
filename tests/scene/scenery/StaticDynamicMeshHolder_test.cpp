/*
 * Checks which mesh of a tree is visible, how trees are found by number and how meshes are sorted
 * for drawing. Tests place trees and the camera, let some time run and read the result from the
 * layers. The lookups and sort orders live in a namespace instead of an object, so their state
 * lasts until trees are destroyed or it is cleared.
 */
#include "core/setting/GameQuality.h"
#include "engine/render/camera.h"
#include "tests/scene/scenery/SceneryTest.h"

namespace {

using engine::Vec3;
using namespace StaticDynamicMeshManager;

struct Trees : SceneryTest {
  Trees() : SceneryTest(1000) { LookFrom({500, 2, 10}); }
  void LookFrom(Vec3 at) {
    // Both positions are moved together, so the distance to the trees is the same from either.
    GameActor::GetCachedCamera()->Node().SetPosition(at);
    CameraView::Ins().CameraTargetPosition = at;
  }
};

TEST_F(Trees, ShowLessFurtherAway) {
  std::vector<Ref<engine::Node>> trees;
  int id = 0;
  for (const float away : {10, 170, 190, 230, 250, 290, 310, 390, 410, 510})
    trees.push_back(AddTree({500, 0, 10 + away}, ++id));
  const auto shown = [&](EQuality quality) {
    GameSetting::SetQuality(quality);
    Run(1);
    // Each tree adds its digit and a space, so a hidden one adds just the space. At medium quality
    // the fine mesh lasts to 230, the simpler one to 390, and the trees at 410 and 510 are gone.
    std::string all;
    for (const auto& tree : trees) all += Shown(*tree) + " ";
    return all;
  };
  EXPECT_EQ(shown(EQuality_Medium), "0 0 0 0 1 1 1 1   ");
  EXPECT_EQ(shown(EQuality_High), "0 0 0 0 0 0 1 1 1  ");
  EXPECT_EQ(shown(EQuality_Low), "0 0 1 1 1 1     ");
  CameraView::Ins().bTopview = true;
  EXPECT_EQ(shown(EQuality_High), "0 0 0 0 0 0 1 1 1  ") << "the map ends there";
}

TEST_F(Trees, KeepTheirLevelOutOfSight) {
  const auto ahead = AddTree({500, 0, 30}, 1), behind = AddTree({500, 0, 30}, 2);
  Run(0.5f);
  EXPECT_EQ(Shown(*ahead), "0");
  LookFrom({500, 2, 900});
  Run(0.5f);
  EXPECT_EQ(Shown(*ahead), "0") << "trees out of sight keep their level";
  // The tree is now in sight again, 870 away, and only now loses its mesh.
  GameActor::GetCachedCamera()->Node().SetEuler({0, 180, 0});
  Run(0.5f);
  EXPECT_EQ(Shown(*ahead), "");
}

TEST_F(Trees, AreKnownByTheServersNumbers) {
  const auto tree = AddTree({500, 0, 30}, -7), twin = AddTree({510, 0, 30}, 7), outside = AddTree({-50, 0, 30}, 8);
  const auto house = AddTree({520, 0, 30}, 9, GameActor::LAYER_BUNKER);
  Run(0.5f);
  // The sign of the number doesn't matter: -7 is found as 7. The twin comes later and doesn't
  // replace the first tree, nor does it take over when that one is destroyed.
  EXPECT_EQ(&GetStaticDynamicMesh(7)->Node(), tree.get());
  EXPECT_FALSE(GetStaticDynamicMesh(9));
  for (const auto& other : {twin, outside, house}) EXPECT_EQ(Shown(*other), "0") << "never switched, but visible";
  engine::DestroyNow(tree);
  EXPECT_FALSE(GetStaticDynamicMesh(7));
}

TEST_F(Trees, DrawInGroupsAfterAllElse) {
  const auto order = [](int layer, const auto& mesh, const auto& material) {
    return GetMeshSortOrder(layer, mesh, material);
  };
  const auto stone = std::make_shared<engine::Material>();
  leaves->properties.Set("_Cutoff", 0.5f);
  EXPECT_EQ(order(GameActor::LAYER_FALL_DOWN_TREE, fine, leaves), 101);
  EXPECT_EQ(order(GameActor::LAYER_BUNKER, Box({}, {}), stone), -101);
  EXPECT_EQ(order(GameActor::LAYER_FALL_DOWN_TREE, coarse, leaves), 102);
  EXPECT_EQ(order(GameActor::LAYER_FALL_DOWN_TREE, fine, leaves), 101);
  EXPECT_EQ(order(GameActor::LAYER_FALL_DOWN_TREE, fine, std::shared_ptr<engine::Material>()), 0);
  // Halved once, from 0.5, although three lookups have used this material by now.
  EXPECT_EQ(leaves->properties.Float("_Cutoff"), 0.25f);
  ClearStaticDynamicMeshManager();
  EXPECT_EQ(order(GameActor::LAYER_FALL_DOWN_TREE, coarse, leaves), 101);
}

}  // namespace
