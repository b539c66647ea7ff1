/*
 * Checks the static lookups for cameras, sun, canvas and nodes by name, then visibility, level of
 * detail and the conversion between world and map positions. Each test builds its few nodes in a
 * new game from SceneTest and asks for results straight away, without stepping a frame unless
 * shader values are read. Several results depend on state shared through CameraView::Ins(), on the
 * current stage and on the quality setting, so the order of the calls within a test matters.
 */
#include "scene/GameActor.h"

#include "core/stage/StageSubsystem.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/ui/widget.h"
#include "resources/ResourceSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Node;

struct Actor : SceneTest {
  Actor()
      : SceneTest({Subsystem<ResourceSubsystem>("ResourceSubsystem"), Subsystem<StageSubsystem>("StageSubsystem")}) {}
  static Ref<engine::Camera> AddCamera() {
    const auto node = Node::New("eye");
    node->tag = "MainCamera";
    return node->Add<engine::Camera>();
  }
};

TEST_F(Actor, FindsTheSceneCameraAndKeepsIt) {
  // The scene has no camera yet, so the lookup makes one instead of returning null, and the second
  // call returns that same one.
  const auto standIn = GameActor::GetCachedCamera();
  ASSERT_TRUE(standIn);
  EXPECT_EQ(standIn->far, 2000);
  EXPECT_EQ(GameActor::GetCachedCamera(), standIn);
  AddCamera();
  // Of two tagged cameras the one added last is found. Its fov is set to 70 first, so that reading
  // 50 later proves that the lookup sets up a camera it adopts.
  const auto last = AddCamera();
  last->fov = 70;
  EXPECT_EQ(GameActor::GetCachedCamera(), last);
  EXPECT_FALSE(standIn) << "the scene has its own camera now";
  EXPECT_EQ(last->fov, 50);
  // All layers are drawn except 5, 19 and 30.
  EXPECT_EQ(last->mask, ~(1 << 5 | 1 << 19 | 1 << 30));
  engine::DestroyNow(&last->Node());
  EXPECT_TRUE(GameActor::GetCachedCamera());

  // Screens that cover everything turn off the scene's camera, but only in the lobby.
  const auto mask = [](bool enable) {
    GameActor::EnableGameCamera(enable);
    return GameActor::GetCachedCamera()->mask;
  };
  // Outside the lobby the request to turn the camera off has no such effect. After EnterDepotStage
  // it clears the mask, and enabling brings back the same three-layer exception as above.
  EXPECT_NE(mask(false), 0);
  StageSubsystem::EnterDepotStage();
  EXPECT_EQ(mask(false), 0);
  EXPECT_EQ(mask(true), ~(1 << 5 | 1 << 19 | 1 << 30));
}

TEST_F(Actor, FindsTheBrightestSun) {
  const auto sun = [](float intensity) {
    const auto light = Node::New()->Add<engine::DirectionalLight>();
    light->intensity = intensity;
    return light;
  };
  // Intensities 1, 2, 2: the first of the two equally bright lights wins, so a tie must not
  // replace a light found earlier.
  sun(1);
  const auto brightest = sun(2);
  sun(2);
  EXPECT_EQ(GameActor::GetMainDirectionLight(), brightest);
}

TEST_F(Actor, MakesTheCanvasOfTheScreensWhenItIsMissing) {
  const auto canvas = GameActor::GetCachedUICamera();
  ASSERT_TRUE(canvas);
  EXPECT_EQ(canvas->Node().Layer(), GameActor::LAYER_UI);
  EXPECT_EQ(GameActor::GetCachedUICamera(), canvas);
  // Unlike the canvas, the loading screen's camera isn't made on demand.
  EXPECT_FALSE(GameActor::GetCachedLoadingUICamera());
}

TEST_F(Actor, FindsObjectsByName) {
  // B and the A below it are attached before the direct child A, so a plain depth-first search
  // would meet the deep one first. The direct child is also inactive, which must not hide it from
  // the search.
  const auto root = Node::New("Root"), deep = Node::New("A", Node::New("B", root)), child = Node::New("A", root);
  child->SetActive(false);
  deep->Add<engine::BoxCollider>();
  EXPECT_EQ(GameActor::GetGameObject(root, "A"), child) << "direct children are found first";
  EXPECT_EQ(GameActor::GetGameObject(root, "Root"), root);
  EXPECT_FALSE(GameActor::GetGameObject(root, "C"));
  EXPECT_FALSE(GameActor::GetGameObject({}, "A"));
  // The search by component passes over the direct child A, which has no collider, and goes on to
  // the deeper A.
  EXPECT_EQ(&GameActor::GetComponet<engine::BoxCollider>(root, "A")->Node(), deep.get());
  // B itself has no collider, and that of its child doesn't count.
  EXPECT_FALSE(GameActor::GetComponet<engine::BoxCollider>(root, "B"));
  EXPECT_EQ(GameActor::GetGameObjectHierarchyPath(deep), "Root/B/A");
}

TEST_F(Actor, KnowsVisiblePoints) {
  AddCamera();
  EXPECT_TRUE(GameActor::IsPointVisible({0, 0, 50}, true));
  EXPECT_FALSE(GameActor::IsPointVisible({0, 0, -50}, true));
  // With a fov of 50 the picture reaches 25 degrees up, which is about 23 m at a distance of 50 m,
  // so a height of 60 m is outside.
  EXPECT_FALSE(GameActor::IsPointVisible({0, 60, 50}, true));
  // The wall stands at 20 m, between the camera and the point. The second argument decides whether
  // such obstacles count.
  Add("Wall", GameActor::LAYER_BUNKER, {0, 0, 20})->Add<engine::BoxCollider>()->SetSize({9, 9, 1});
  EXPECT_FALSE(GameActor::IsPointVisible({0, 0, 50}, true));
  EXPECT_TRUE(GameActor::IsPointVisible({0, 0, 50}, false));
  CameraView::Ins().bTopview = true;
  // This position is straight above the point, and the wall at z = 20 isn't on the line between
  // them.
  CameraView::Ins().CameraPosition = {0, 100, 50};
  EXPECT_TRUE(GameActor::IsPointVisible({0, 0, 50}, true)) << "from above";
}

TEST_F(Actor, ShowsLessDetailFurtherAway) {
  CameraView& view = CameraView::Ins();
  const auto levels = [] {
    std::string text;
    // The values lie close to the steps. Normally the level changes at 30 and 60 m; the view from
    // above keeps level 1 up to 60 m, and the helicopter has left it by 29.9 m.
    for (const float distance : {19.0f, 29.9f, 30.0f, 59.9f, 60.0f, 75.0f, 150.0f})
      text += std::to_string(int(GameActor::GetDistanceViewLOD(distance)));
    return text;
  };
  EXPECT_EQ(levels(), "1122333");
  view.bTopview = true;
  EXPECT_EQ(levels(), "1111123");
  // Clears bTopview, so that the helicopter's steps are measured alone.
  view = {};
  view.bHelicopter = true;
  EXPECT_EQ(levels(), "1223333");
  view.CameraTargetPosition = {0, 500, 0};
  // On the ground the point is 5 m away (3 and 4 m). With the 500 m of height it would get the
  // coarsest level.
  EXPECT_EQ(GameActor::GetPointViewLOD({3, 0, 4}), ViewLOD_0) << "height is ignored";
}

TEST_F(Actor, SurroundingsOfAMap) {
  constexpr float kSide = 410;  // of this map, in metres
  EXPECT_EQ(EnvorimentSetter::GetMapSize(), 1000);
  // Without a map there is nothing to scale by, and the result is zero for a position that isn't.
  EXPECT_EQ(EnvorimentSetter::GetNormlizedMapPos({3, 4, 5}), engine::Vec3{});
  Open("ProvingGround");
  EXPECT_EQ(EnvorimentSetter::GetMapSize(), kSide);
  // Map positions count from the middle, so the far corner is 0.5 on both axes, and the third
  // component stays 0.
  EXPECT_EQ(EnvorimentSetter::GetNormlizedMapPos(EnvorimentSetter::GetMapMax()), (engine::Vec3{0.5f, 0.5f, 0}));
  EXPECT_EQ(EnvorimentSetter::GetNormlizedWorldPos({0.5f, 0.5f, 0}), EnvorimentSetter::GetMapMax());
  EXPECT_EQ(EnvorimentSetter::GetRightBottomPoistion(), (engine::Vec3{1.5f * kSide, 100, 0}));

  // Vehicles and grass use the ground's shadow map; for helicopters it would be wrong.
  const auto shaders = [&] {
    game.Step();
    return engine::Module<engine::ShaderGlobals>().properties;
  };
  EXPECT_EQ(shaders().Vector("_LightmapParam1"), (engine::Vec4{0, 0, 1 / kSide, 1 / kSide}));
  EXPECT_TRUE(shaders().Picture("_LightmapShadowTexture"));
  CameraView::Ins().bHelicopter = true;
  EXPECT_FALSE(shaders().Picture("_LightmapShadowTexture"));

  CameraView::Ins().bHelicopter = false;
  EXPECT_TRUE(shaders().Picture("_LightmapShadowTexture"));
  GameSetting::SetQuality(EQuality_Low);
  Add("The next map", GameActor::LAYER_DEFAULT)->Add<EnvorimentSetter>();
  EXPECT_FALSE(shaders().Picture("_LightmapShadowTexture")) << "shadows of the previous map";
}

}  // namespace
