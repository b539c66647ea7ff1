/*
 * Tries the scene helpers on a small tank: copying, attaching, finding, layering and turning
 * nodes, then hit tests on the screen and effects that load in the background. The tree is built
 * anew for each test. Several tests switch a node off first, because the helpers differ in whether
 * they reach inactive nodes.
 */
#include "core/util/SceneUtil.h"

#include "engine/animation/clip.h"
#include "engine/render/screen.h"
#include "engine/ui/touch.h"
#include "tests/engine/assets/files.h"

#include <limits>

namespace {

using engine::Node;
using engine::Vec3;

struct SceneUtilTest : testing::Test {
  engine::Engine engine;
  // The order matters, as each node names its parent: the turret and the track hang on the tank,
  // the gun on the turret.
  Ref<Node> tank = Node::New("Tank"), turret = Node::New("Turret", tank), gun = Node::New("gun_Turret", turret),
            track = Node::New("Track", tank);

  // Joins the names in the order found, so one comparison checks the matches, their order and
  // their number.
  static std::string Names(const std::vector<Ref<Node>>& nodes) {
    std::string names;
    for (const auto& node : nodes) names += node->name + ' ';
    return names;
  }
};

TEST_F(SceneUtilTest, NewObjectsKeepTheirModelsPose) {
  tank->SetPosition({10, 0, 0});
  turret->SetLocalPose({1, 2, 3}, engine::FromEuler({0, 90, 0}));
  turret->SetLocalScale({2, 2, 2});
  const Ref<Node> made = GameUtil::NewGameObject("Flag", *turret);
  EXPECT_EQ(made->name, "Flag");
  EXPECT_EQ(made->Parent(), tank);
  // Equal world matrices need the model's parent as well as its local pose and scale; a model
  // without a parent gives a root.
  EXPECT_EQ(made->ToWorld(), turret->ToWorld());
  EXPECT_FALSE(GameUtil::NewGameObject("Top", *tank)->Parent());
}

TEST_F(SceneUtilTest, AttachedObjectsKeepTheirSize) {
  tank->SetPose({10, 0, 5}, engine::FromEuler({0, 30, 0}));
  tank->SetLocalScale({4, 4, 4});
  const Ref<Node> flag = Node::New("Flag");
  flag->SetPose({1, 2, 3}, engine::FromEuler({0, 90, 0}));
  // With either node missing nothing happens, so the flag stays where it was.
  GameUtil::AttachGameObject(nullptr, flag);
  GameUtil::AttachGameObject(tank, nullptr);
  EXPECT_EQ(flag->Position(), Vec3(1, 2, 3));

  GameUtil::AttachGameObject(tank, flag);
  EXPECT_EQ(flag->Parent(), tank);
  EXPECT_TRUE(Near(flag->Position(), tank->Position()));
  EXPECT_EQ(flag->LocalEuler(), Vec3());
  // The tank is scaled by 4, so the flag's local scale has to become a quarter for its size in the
  // world to stay 1.
  EXPECT_LT(Distance(flag->WorldScale(), engine::kOne), 1e-5f);

  // Given a position and a scale, the call uses them as local values and also resets the parent's
  // own scale, here from 4 to 1.
  GameUtil::AttachGameObject(tank, flag, {0, 3, 0}, {2, 2, 2});
  EXPECT_EQ(tank->LocalScale(), engine::kOne);
  EXPECT_EQ(flag->LocalPosition(), Vec3(0, 3, 0));
  EXPECT_EQ(flag->LocalScale(), Vec3(2, 2, 2));
}

TEST_F(SceneUtilTest, FindsByName) {
  // Switches off the gun's branch too; the searches below still find both.
  turret->SetActive(false);
  // The search starts with the root itself and wants the full name, so "gun" finds nothing.
  EXPECT_EQ(GameUtil::FindSubGameObject(tank, "Tank"), tank);
  EXPECT_EQ(GameUtil::FindSubGameObject(tank, "gun_Turret"), gun);
  EXPECT_FALSE(GameUtil::FindSubGameObject(tank, "gun"));
  EXPECT_FALSE(GameUtil::FindSubGameObject(nullptr, "Tank"));
  EXPECT_EQ(GameUtil::FindSubGameObjectApproach(tank, "Turr"), turret);
  EXPECT_FALSE(GameUtil::FindSubGameObjectApproach(tank, "turr"));
  EXPECT_EQ(Names(GameUtil::FindSubGameObjects(tank, "Turret", false)), "Turret gun_Turret ");
  // With true, names are compared in lower case: "Tank" and "Track" match "t" only through their
  // capital. The text searched for is not converted, so it has to be lower case already.
  EXPECT_EQ(Names(GameUtil::FindSubGameObjects(tank, "t", true)), "Tank Turret gun_Turret Track ");
  // the comparison is case-sensitive now: no match
  EXPECT_EQ(Names(GameUtil::FindSubGameObjects(tank, "T", true)), "");
}

TEST_F(SceneUtilTest, MovesTreesToALayer) {
  gun->SetLayer(3);
  track->SetActive(false);
  // Nodes on the layer given last keep it; the inactive track is moved like the rest.
  GameUtil::SetLayer(tank, 12, 3);
  EXPECT_EQ(tank->Layer(), 12);
  EXPECT_EQ(track->Layer(), 12);
  EXPECT_EQ(gun->Layer(), 3);
  turret->SetLayer(7);
  // With two layers to keep, inactive nodes are passed over: the track stays on 12 while the tank
  // goes to 13.
  GameUtil::SetLayer(tank, 13, 3, 7);
  EXPECT_EQ(tank->Layer(), 13);
  EXPECT_EQ(turret->Layer(), 7);
  EXPECT_EQ(gun->Layer(), 3);
  EXPECT_EQ(track->Layer(), 12);  // inactive objects, too
}

TEST_F(SceneUtilTest, TurnsAndStopsObjects) {
  turret->SetLocalEuler({10, 20, 0});
  // Only the turn about y is replaced; the tilt of 10 about x stays.
  GameUtil::SetTransformRot(turret, 350);
  EXPECT_LT(Distance(turret->LocalEuler(), {10, 350, 0}), 0.001f);
  const Ref<engine::Animation> first = tank->Add<engine::Animation>(), second = gun->Add<engine::Animation>();
  turret->SetActive(false);
  GameUtil::DestoryAnimtion(tank);
  // Both handles are empty right after the call, without a step of the engine, including the one
  // below the inactive turret.
  EXPECT_FALSE(first || second);
}

TEST_F(SceneUtilTest, SortingLayersHaveALastResort) {
  EXPECT_EQ(GameUtil::GetSortingLayer(3), 3);
  // A layer that does not exist, on either side of the range, becomes 0.
  EXPECT_EQ(GameUtil::GetSortingLayer(-1), 0);
  EXPECT_EQ(GameUtil::GetSortingLayer(9), 0);
}

TEST_F(SceneUtilTest, PointsOfTheScreen) {
  engine::Module<engine::Screen>() = {800, 600};
  EXPECT_EQ(GameUtil::GetScreenSize(), engine::Vec2(800, 600));
  EXPECT_FALSE(GameUtil::TouchUI({400, 300}));  // there are no screens yet

  const Ref<engine::Camera> camera = Node::New("Eye")->Add<engine::Camera>();
  EXPECT_FALSE(GameUtil::CheckScreenPosIsInViewort(nullptr, {1, 1}));
  // The edges belong to the view, so the corner (0, 600) is inside and 801 is not. NaN fails every
  // comparison and has to count as outside.
  EXPECT_TRUE(GameUtil::CheckScreenPosIsInViewort(camera, {0, 600}));
  EXPECT_FALSE(GameUtil::CheckScreenPosIsInViewort(camera, {801, 1}));
  EXPECT_FALSE(GameUtil::CheckScreenPosIsInViewort(camera, {std::numeric_limits<float>::quiet_NaN(), 1}));

  const Ref<Node> canvas = Node::New("Canvas"), button = Node::New("Button", canvas);
  canvas->Add<engine::Canvas>();
  button->Add<engine::Widget>()->size = {100, 100};
  button->Add<engine::TouchArea>();
  EXPECT_TRUE(GameUtil::TouchUI({400, 300}));
  EXPECT_FALSE(GameUtil::TouchUI({10, 10}));
}

struct UiParticleTest : engine::AssetTest {};

TEST_F(UiParticleTest, AreAddedToTheirParent) {
  // Name, position and scale differ from what is expected below, so the test shows that loading
  // replaces all three.
  Write("Particles/Particles_UI/Glow.node.json", R"({"name": "x", "pos": [1, 2, 3], "scale": [5, 5, 5]})");
  Open();
  const Ref<Node> parent = Node::New("Button"), gone = Node::New("gone");
  std::vector<Ref<Node>> made;
  const auto take = [&](Ref<Node> node) { made.push_back(node); };
  GameUtil::LoadResourceParticleSystemInstanceAsyn("Glow", gone, take);
  // This parent goes away before its effect has loaded. The single entry in made shows that its
  // callback was not run.
  engine::DestroyNow(gone);
  GameUtil::LoadResourceParticleSystemInstanceAsyn("Glow", parent, take);
  ASSERT_TRUE(StepUntil([&] { return !made.empty(); }));
  ASSERT_EQ(made.size(), 1u);
  EXPECT_EQ(made[0]->name, "Glow");
  EXPECT_EQ(made[0]->Parent(), parent);
  EXPECT_EQ(made[0]->LocalPosition(), Vec3());
  EXPECT_EQ(made[0]->LocalScale(), engine::kOne);
}

}  // namespace
