/*
 * Takes a snapshot of the camera's frustum and position once, then asks it about boxes, spheres
 * and distances. It also checks how squared distances are turned into levels of detail, and that a
 * sign faces the camera.
 */
#include "scene/camera/CameraHelper.h"

#include "engine/render/camera.h"
#include "scene/GameActor.h"
#include "scene/scenery/GameGlobalSetting.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Vec3;

struct Snapshot : SceneTest {
  Snapshot() {
    GameGlobalSetting::Ins().GlobalViewDistance = 100;
    // Set before the snapshot is taken, as the frustum is collected from the camera's current
    // values.
    GameActor::GetCachedCamera()->fov = 87.5f;  // plus the camera's margin: a slope of 1 up and down
    sight.CollectCameraFrustum(*GameActor::GetCachedCamera());
  }
  CameraHelper sight;
};

TEST_F(Snapshot, RemembersWhatWasVisible) {
  const struct {
    Vec3 at;
    int planes;  // how many planes of the frustum the point is inside of
  } cases[] = {{{0, 0, 50}, 6},   {{0, 0, 101}, 6}, {{0, 0, 103}, 3}, {{0, 51, 50}, 6}, {{0, 54, 50}, 5},
               {{0, -54, 50}, 4}, {{0, 0, -1}, 6},  {{0, 0, -3}, 0},  {{97, 0, 50}, 2}, {{-97, 0, 50}, 1}};
  for (const auto& [at, planes] : cases) {
    // The last argument limits the check to the first planes, so raising it until the check fails
    // tells which plane rejects the box. The point at z = 103 gets 3, as the fourth plane is the
    // far one; z = -3 already fails at the first.
    int seen = 0;
    while (seen < 6 && sight.IntersectAABBFrustum(at, engine::kOne * 2, seen + 1)) ++seen;
    EXPECT_EQ(seen, planes) << at.x << " " << at.y << " " << at.z;
  }
  EXPECT_TRUE(sight.IsSphereInteract({0, 0, -1.5f}, 2, 6));
  EXPECT_FALSE(sight.IsSphereInteract({0, 0, -2.5f}, 2, 6));
}

TEST_F(Snapshot, ChoosesDetailBySquaredDistances) {
  EXPECT_EQ(sight.DistanceFromCamera2WithoutY({3, 99, 4}), 25);
  // Both limits belong to the nearer level: 25 is still LOD0 and 36 still LOD1.
  EXPECT_EQ(CameraHelper::GetAssetViewLOD(25, 25, 36), View_LOD0);
  EXPECT_EQ(CameraHelper::GetAssetViewLOD(36, 25, 36), View_LOD1);
  EXPECT_EQ(CameraHelper::GetAssetViewLOD(37, 25, 36), View_InVisible);
  const engine::Bounds box{{0, 0, 0}, {2, 2, 2}};
  EXPECT_TRUE(CameraHelper::IntersectAABBSphere(box, {4, 1, 1}, 2.01f));
  // The nearest point of the box is {2, 1, 1}, exactly 2 away. Mere touching doesn't count.
  EXPECT_FALSE(CameraHelper::IntersectAABBSphere(box, {4, 1, 1}, 2));
}

TEST_F(Snapshot, SignsTurnToTheCamera) {
  const auto sign = engine::Node::New();
  sign->SetPosition({0, 0, 10});
  sign->Add<RotateToCamera>();
  game.Step();
  EXPECT_LT(sign->Forward().z, -0.99f);
}

}  // namespace
