/*
 * Checks how cameras turn world points into pixels and back, what their frustum lets through, in
 * which order they are drawn, and how render textures are reused. The fixture fixes the screen at
 * 800 × 600, which the expected pixels rely on. Projection and culling are asked of the camera
 * directly, while the drawing order needs a step and is read from the frame's views.
 */
#include "engine/render/camera.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Cameras : testing::Test {
  Engine engine;
  Ref<Camera> camera = Node::New("camera")->Add<Camera>();
  Cameras() { Module<Screen>() = {800, 600}; }
};

void ExpectNear(Vec3 a, Vec3 b, float most = 1e-3f) {
  EXPECT_LT(Distance(a, b), most) << a.x << " " << a.y << " " << a.z;
}

TEST_F(Cameras, ProjectBothWays) {
  // Moved and turned, so that a mistake in the camera's own transform shows up in the results.
  camera->Node().SetPose({10, 5, -3}, FromEuler({15, 40, 0}));
  for (const bool orthographic : {false, true}) {
    camera->orthographic = orthographic;
    // A point straight ahead lands on the middle of 800 × 600, and z is its distance in front of
    // the camera, here 20.
    ExpectNear(camera->WorldToScreen(camera->Node().PointToWorld({0, 0, 20})), {400, 300, 20});
    const Vec3 upRight = camera->WorldToScreen(camera->Node().PointToWorld({1, 2, 20}));
    EXPECT_GT(upRight.x, 401);
    EXPECT_GT(upRight.y, 302);
    const Vec3 pixel{123, 456, 7};
    ExpectNear(camera->WorldToScreen(camera->ScreenToWorld(pixel)), pixel, 0.01f);
    const Ray ray = camera->ScreenRay({123, 456});
    // Only x and y are tested: the expected depth is taken from the result itself.
    ExpectNear(camera->WorldToScreen(ray.At(30)), {123, 456, camera->WorldToScreen(ray.At(30)).z}, 0.01f);
  }
}

TEST_F(Cameras, HavePointsBehindThemAtNegativeDepth) {
  EXPECT_LT(camera->WorldToViewport({0, 0, -5}).z, 0);
  EXPECT_GT(camera->WorldToViewport({0, 0, 5}).z, 0);
}

TEST_F(Cameras, SeeWhatTheyProjectOntoTheScreen) {
  const Frustum frustum = camera->Frustum();
  const auto box = [](Vec3 center) { return Bounds{center - kOne, center + kOne}; };
  EXPECT_TRUE(frustum.Sees(box({0, 0, 10})));
  EXPECT_FALSE(frustum.Sees(box({0, 0, -10})));
  EXPECT_FALSE(frustum.Sees(box({50, 0, 10})));
  // This box starts at 1001, just past the far plane. The one at 1000 reaches from 999 to 1001 and
  // counts as seen, since part of it is inside.
  EXPECT_FALSE(frustum.Sees(box({0, 0, 1002})));
  EXPECT_TRUE(frustum.Sees(box({0, 0, 1000})));
}

TEST_F(Cameras, DrawTargetsFirstThenByDepth) {
  camera->depth = 2;
  Ref<Camera> low = Node::New()->Add<Camera>(), preview = Node::New()->Add<Camera>(), off = Node::New()->Add<Camera>();
  // Gives low a projection of its own, by which views[1] can be told from the main camera's view.
  low->fov = 20;
  preview->depth = 5;
  preview->target = TakeRenderTexture(64, 32);
  off->SetEnabled(false);
  engine.Step(0.1);
  const auto& views = CurrentFrame().views;
  ASSERT_EQ(views.size(), 3u);
  // The preview has the highest depth but comes first, because other views may show its target.
  // The disabled camera has no view.
  EXPECT_EQ(views[0].target, preview->target);
  EXPECT_EQ(views[0].projection, preview->Projection());
  EXPECT_EQ(views[1].projection, low->Projection());
}

TEST_F(Cameras, ShareRenderTexturesOfOneSizeThroughThePool) {
  std::shared_ptr<RenderTexture> a = TakeRenderTexture(64, 64), b = TakeRenderTexture(64, 64);
  EXPECT_NE(a, b);
  // Kept only to compare addresses. Dropping the last reference hands the texture back, and only a
  // request for the same size gets it again.
  const RenderTexture* freed = a.get();
  a = nullptr;
  EXPECT_NE(TakeRenderTexture(64, 32).get(), freed);
  EXPECT_EQ(TakeRenderTexture(64, 64).get(), freed);
}

}  // namespace
}  // namespace engine
