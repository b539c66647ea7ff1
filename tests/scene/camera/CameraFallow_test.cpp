/*
 * Drives the battle camera around a vehicle that the tests move by hand, and checks where the eye
 * ends up. The vehicle starts at {100, 2, 100}, and the camera rests 13 m behind it, at z = 87,
 * which most expectations start from. Tests change the vehicle, the scenery or the camera's mode,
 * let frames pass, and compare the eye during the movement and at rest. The later groups cover
 * turns around the vehicle, moves set by scripts, and jolts from shots and hits.
 */
#include "core/setting/GameSetting.h"
#include "engine/physics/query.h"
#include "tests/scene/camera/CameraTest.h"

#include <cmath>
#include <numbers>

namespace {

using engine::Vec3;

struct Follow : CameraTest {
  Follow() {
    camera.Setup(&vehicle);
    camera.ResetCameraFallow();
  }
  static void AddWall(Vec3 at, int layer = GameActor::LAYER_BUNKER) {
    // One metre thick, so a wall at z = 95 has its near face at 95.5 as seen from the vehicle.
    Add("Wall", layer, at)->Add<engine::BoxCollider>()->SetSize({30, 30, 1});
  }
  // Under the vehicle, which drives down.
  static void AddSlope(float degrees) {
    const engine::Quat steep = engine::FromEuler({degrees, 0, 0});
    // The box is 2 m thick and its centre is moved 1 m along its own downward direction. Its
    // surface therefore passes through {100, -0.6, 100}, 2.6 m below the vehicle's position,
    // whatever the angle.
    const Ref<engine::Node> hill = Add("Hill", GameActor::LAYER_TERRAIN, Vec3{100, -0.6f, 100} - steep * Vec3{0, 1, 0});
    hill->SetRotation(steep);
    hill->Add<engine::BoxCollider>()->SetSize({60, 2, 100});
  }
  CameraFallow camera;
};

TEST_F(Follow, StandsBehindItsVehicle) {
  ExpectNear(Eye().Position(), {100, 2, 87});
  vehicle.yaw = 90;
  vehicle.pitch = 30;
  Run(camera, 0.1f);
  // The eye moves from x = 100 to 100 - 13 * cos(30) = 88.7, so a value between 88 and 99 means
  // that it is on its way.
  EXPECT_LT(Eye().Position().x, 99) << "the camera is still moving";
  EXPECT_GT(Eye().Position().x, 88);
  Run(camera, 1);
  ExpectNear(Eye().Position(), Vec3{100, 2, 100} + engine::FromEuler({30, 90, 0}) * Vec3{0, 0, -13});
  ExpectNear(CameraView::Ins().CameraTargetPosition, vehicle.at);
  ExpectNear(CameraView::Ins().CameraPosition, Eye().Position());
}

TEST_F(Follow, IsThereInTheFirstFrame) {
  CameraFallow another;
  Eye().SetPosition({0, 0, 0});
  another.Setup(&vehicle);
  // No frame has run since Setup, so Setup itself must place the eye.
  ExpectNear(Eye().Position(), {100, 2, 87});
}

TEST_F(Follow, KeepsTheDistanceThatIsWanted) {
  const auto factor = [&] { return camera.GetCameraZoomFactor(); };
  EXPECT_EQ(factor(), 1);
  GameSetting::IsBattleCameraNear.Set(false);
  EXPECT_EQ(factor(), 1.5f);
  Run(camera, 3);
  // 13 m * 1.5 = 19.5 m, and 100 - 19.5 = 80.5.
  ExpectNear(Eye().Position(), {100, 2, 80.5f});
  // The start of a guide or a PvE battle replaces the factor of the setting for a while. The reset
  // goes back to the setting's 1.5, not to 1.
  camera.ProcessorGuideStartCameraZoomFactor();
  EXPECT_EQ(factor(), 1.1f);
  camera.ProcessorPveStartCameraZoomFactor();
  EXPECT_EQ(factor(), 3.2f);
  EXPECT_FALSE(camera.IsCameraZoomTriggerCameraKickoff());
  camera.ResetStartBeforeCameraZoomFactor();
  EXPECT_EQ(factor(), 1.5f);
}

// The same drive must look alike at any frame rate: the vehicle stays still in the picture, and the world moves past.
TEST_F(Follow, IsCalmAtAnyFrameRate) {
  // A slow rate, a fast one, and frames of uneven length, which would show a lag that depends on
  // the last frame.
  for (const std::vector<float>& lengths : {std::vector{0.033f}, {0.007f}, {0.028f, 0.039f, 0.031f}}) {
    Run(camera, 1);
    const Vec3 way = Eye().Position() - vehicle.at;
    for (int i = 0; i < 100; ++i) {
      const float length = lengths[std::size_t(i) % lengths.size()];
      // About 20.6 m per second. The offset to the eye may change by less than a millimetre in
      // each frame.
      vehicle.at += Vec3{20, 1, 5} * length;
      camera.UpdateCamera(length);
      ExpectNear(Eye().Position() - vehicle.at, way, 0.001f);
    }
  }
}

TEST_F(Follow, KeepsOutOfWallsAndHills) {
  AddWall({100, 0, 95});
  // Shorter than Run's frame of 0.033 s, so exactly one frame passes.
  Run(camera, 0.03f);
  EXPECT_GT(Eye().Position().z, 95.5f) << "never looks through the wall, not even for one frame";
  Run(camera, 1);
  // The eye rests 1.2 m in front of the wall's face at 95.5.
  ExpectNear(Eye().Position(), {100, 2, 96.7f}, 0.05f);
  Vec3 last = Eye().Position();
  // Frame by frame, because an eye that flickers between two distances could pass a single check.
  for (int i = 0; i < 30; ++i, last = Eye().Position()) {
    Run(camera, 0.03f);
    ExpectNear(Eye().Position(), last, 0.001f);
  }
  engine::DestroyNow(engine::Find("Wall"));
  Run(camera, 0.1f);
  EXPECT_GT(Eye().Position().z, 88) << "the camera moves back slowly";
  Run(camera, 3);
  ExpectNear(Eye().Position(), {100, 2, 87});
  // The same wall on the layer of fallen trees doesn't push the camera forward.
  AddWall({100, 0, 95}, GameActor::LAYER_FALL_DOWN_TREE);
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87});
}

TEST_F(Follow, FindsASideWithoutHouses) {
  EXPECT_EQ(CameraFallow::OpenHeading(vehicle.at, 40, 0), 0);
  // Heading 0 is now blocked, so another one must be chosen. The line to a point 40 m away in that
  // direction proves that it is open.
  AddWall({100, 0, 90});  // behind the vehicle
  const float heading = CameraFallow::OpenHeading(vehicle.at, 40, 0);
  const Vec3 eye = vehicle.at + engine::FromEuler({0, heading, 0}) * Vec3{0, 0, -40};
  EXPECT_FALSE(engine::Linecast(vehicle.at, eye, engine::Layers(GameActor::LAYER_BUNKER)));
}

TEST_F(Follow, RisesWhenACrestHidesTheWheelsThenComesCloser) {
  const Ref<engine::Node> crest = Add("Crest", GameActor::LAYER_TERRAIN, {100, 0, 95});
  // The top is at y = 1, 5 m behind the vehicle. The level line from the eye to the vehicle at y =
  // 2 passes above it, but the view of the ground at the vehicle doesn't.
  crest->Add<engine::BoxCollider>()->SetSize({30, 2, 1});
  Run(camera, 3);
  ExpectNear(Eye().Position(), {100, 3.8f, 87}, 0.3f);
  ExpectNear(Eye().Forward(), engine::kForward);
  // With its top at 1.6 the crest would need a higher eye than the camera accepts: it stops at
  // about y = 4 and gets closer instead.
  crest->SetPosition({100, 0.6f, 95});
  Run(camera, 3);
  EXPECT_NEAR(Eye().Position().y, 4, 0.1f);
  EXPECT_GT(Eye().Position().z, 87.5f);
  EXPECT_LT(Eye().Position().z, 92.5f);
}

TEST_F(Follow, KeepsAVehicleInThePictureThatDrivesDownASteepSlope) {
  AddSlope(36);
  Run(camera, 3);
  const Vec3 above = Eye().Position() - vehicle.at;
  // Half of the fov of 50 is 25 degrees, so a level view shows 0.47 m below its middle for each
  // metre of distance. From 6 m that is 2.8 m, and the eye may then be at most 2.3 m above the
  // vehicle for the check below to hold.
  const float edge = std::tan(25 * std::numbers::pi_v<float> / 180) * -above.z;  // the picture's, below its middle
  EXPECT_LT(above.y + 0.5f, edge) << "more than its antennas is visible";
  EXPECT_GT(-above.z, 3) << "it doesn't cover the picture";
  Vec3 last = Eye().Position();
  for (int i = 0; i < 30; ++i, last = Eye().Position()) {
    Run(camera, 0.03f);
    ExpectNear(Eye().Position(), last, 0.01f);
  }
}

TEST_F(Follow, SeesOverAVehicleThatDrivesDownABank) {
  AddSlope(45);
  Run(camera, 3);
  // Points from the eye to the vehicle: a positive z means that the eye is behind, a negative y
  // that it is above.
  const Vec3 behind = vehicle.at - Eye().Position();
  EXPECT_GT(behind.z, 4) << "behind its hull, of which half is on the slope above its middle";
  EXPECT_LT(behind.y, -2);
  ExpectNear(Eye().Forward(), engine::kForward);
}

TEST_F(Follow, GlidesToTheNextVehicle) {
  TestVehicle other;
  other.at = {160, 2, 100};
  int arrived = 0;
  // The second argument asks for a glide instead of a jump, and the callback reports the arrival,
  // which must happen once. The camera also moves from the old vehicle to the new one right here,
  // not on arrival.
  camera.Setup(&other, true, [&] { ++arrived; });
  EXPECT_FALSE(vehicle.GetCameraFallow());
  EXPECT_EQ(other.GetCameraFallow(), &camera);
  Run(camera, 0.2f);
  EXPECT_LT(Eye().Position().x, 140);
  for (int i = 0; i < 150; ++i) {  // also while the other vehicle drives away
    other.at.z += 0.5f;
    // Run always finishes a frame, so each call takes 0.033 s. The loop lasts about 5 seconds, in
    // which the vehicle covers 75 m.
    Run(camera, 0.02f);
  }
  EXPECT_EQ(arrived, 1);
  ExpectNear(Eye().Position(), other.at + Vec3{0, 0, -13}, 0.2f);
}

TEST_F(Follow, LooksThroughTheScope) {
  const auto lens = GameActor::GetCachedCamera();
  const int own = 1 << GameActor::LAYER_ACTOR_LOCAL;
  EXPECT_TRUE(lens->mask & own);
  // With true as the second argument the fov is still 50 after the call and takes some frames to
  // reach a quarter of that, 12.5. With false it changes at once. The mask doesn't wait in either
  // case, so the own vehicle disappears immediately.
  camera.KickOffCamera(true, true);
  EXPECT_TRUE(CameraView::Ins().bKickoffCamera);
  EXPECT_FALSE(lens->mask & own);
  EXPECT_EQ(lens->fov, 50);
  Run(camera, 1);
  EXPECT_NEAR(lens->fov, 12.5f, 0.01f);
  camera.KickOffCamera(false, false);
  EXPECT_EQ(lens->fov, 50);
  // Players who die in scope view see the next vehicle completely.
  camera.KickOffCamera(true, false);
  camera.Setup(&vehicle);
  EXPECT_FALSE(CameraView::Ins().CameraKickoff());
  EXPECT_TRUE(lens->mask & own);
  EXPECT_EQ(lens->fov, 50);
  EXPECT_EQ(lens->near, 0.25f);
}

TEST_F(Follow, LooksDownAtTheArtillerysTarget) {
  camera.TopViewCamera(true, false);
  Run(camera, 0.1f);
  const Vec3 way = Eye().Position() - vehicle.aim;
  // 200 m from the target and 30 degrees off the vertical: about 173 m up and 100 m back towards
  // the vehicle.
  EXPECT_NEAR(Length(way), 200, 0.1f);
  EXPECT_NEAR(Angle(way, engine::kUp), 30, 0.1f);
  EXPECT_LT(way.z, 0) << "looks from the vehicle's side";
  EXPECT_FALSE(CameraView::Ins().bShowKickOffTexture);
  EXPECT_FALSE(GameActor::GetCachedCamera()->fog);
  camera.TopViewCamera(false, false);
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87});
  EXPECT_TRUE(GameActor::GetCachedCamera()->fog);

  camera.TopViewCamera(true, false);
  camera.Setup(&vehicle);
  EXPECT_TRUE(CameraView::Ins().bShowKickOffTexture) << "the next vehicle's scope is drawn";
}

// ---- turns

TEST_F(Follow, CirclesItsVehicle) {
  int ends = 0;
  // A tenth of a degree is too little for a turn. It is refused, but the callback still runs, so a
  // caller that waits for the end isn't left waiting.
  EXPECT_FALSE(camera.SetCameraAutoRotate(0.1f, 5, [&] { ++ends; }, false));
  EXPECT_EQ(std::exchange(ends, 0), 1);
  EXPECT_TRUE(camera.SetCameraAutoRotate(360, 4, [&] { ++ends; }, false));
  Run(camera, 1, 0.01f);
  // One of four seconds is a quarter of the circle, from behind the vehicle to its side at x = 100
  // - 13.
  ExpectNear(Eye().Position(), {87, 2, 100}, 0.3f);
  Run(camera, 4, 0.01f);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(camera.EnableAutoRotate());
  // With true as the last argument the turn repeats. Three rounds don't call the callback, and the
  // turn lasts until it is reset.
  EXPECT_TRUE(camera.SetCameraAutoRotate(360, 1, [&] { ++ends; }, true));
  Run(camera, 3);
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(camera.EnableAutoRotate());
  camera.ResetAutoRotateState();
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87});
}

// After the opening of a mission, which circles its target, the player sees their own vehicle at once.
TEST_F(Follow, LeavesForAnotherVehicleAtTheEndOfATurn) {
  TestVehicle other;
  other.at = {160, 2, 100};
  // Setup is called from inside the callback, while the camera is still busy with ending the turn.
  // The new vehicle must not be overwritten by what is left of the old turn.
  camera.SetCameraAutoRotate(360, 1, [&] { camera.Setup(&other); }, false);
  // Stops at the first frame after the turn. The vehicles are 60 m apart, so being within 25 m of
  // the other one rules out a slow glide.
  for (int i = 0; i < 100 && camera.EnableAutoRotate(); ++i) Run(camera, 0.01f);
  EXPECT_LT(Distance(Eye().Position(), other.at), 25);
}

TEST_F(Follow, CirclesInFrontOfWalls) {
  AddWall({100, 0, 95});
  Run(camera, 1);
  camera.SetCameraAutoRotate(360, 4, {}, false);
  Vec3 last = Eye().Position();
  float farthest = 0;
  for (int i = 0; i < 120; ++i, last = Eye().Position()) {
    Run(camera, 0.03f);
    EXPECT_FALSE(engine::Linecast(vehicle.at, Eye().Position(), engine::Layers(GameActor::LAYER_BUNKER))) << i;
    // A turn of 90 degrees per second at 13 m moves the eye about 0.67 m per frame. The limit
    // leaves room for the changes of distance at the wall's edges, but not for a jump.
    EXPECT_LT(Distance(last, Eye().Position()), 1.5f) << "it never jumps, " << i;
    farthest = std::max(farthest, Distance(vehicle.at, Eye().Position()));
  }
  EXPECT_GT(farthest, 12) << "where nothing is in its way";
}

TEST_F(Follow, LetsScriptsMoveTheCamera) {
  int ends = 0;
  // The eye starts 10 m from the axis, waits for 1 second, then goes half way around it in 2
  // seconds, to x = -10.
  camera.SetCustomCameraInfo({.CPos = {10, 5, 0},
                              .CRotAxisPos = {0, 5, 0},
                              .RotAngle = 180,
                              .DurationTime = 2,
                              .StartDelayTime = 1,
                              .OnFinishCallback = [&] { ++ends; }});
  ExpectNear(Eye().Position(), {10, 5, 0});
  Run(camera, 0.9f);
  ExpectNear(Eye().Position(), {10, 5, 0});
  Run(camera, 3);
  ExpectNear(Eye().Position(), {-10, 5, 0}, 0.05f);
  EXPECT_EQ(ends, 1);
  // Hands the camera back, after which it follows the vehicle again.
  CameraView::Ins().EnabledUpdateCamera = true;
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87});
}

// ---- jolts

TEST_F(Follow, IsPushedBackByShots) {
  // Fires one shot and returns how far the eye is moved back from its place at z = 87 in the first
  // frame.
  const auto push = [&] {
    CameraFallow::EnableShootEffect({100, 2, 105}, 1, 0.05f, 0);
    camera.UpdateCamera(0.01f);
    return 87 - Eye().Position().z;
  };
  EXPECT_NEAR(push(), 0.05f, 0.001f);
  Run(camera, 1);
  ExpectNear(Eye().Position(), {100, 2, 87}, 0.001f);
  camera.KickOffCamera(true, false);
  // The push is half as strong in scope view.
  EXPECT_NEAR(push(), 0.025f, 0.001f);
}

TEST_F(Follow, ShakesWhenHit) {
  camera.UpdateCamera(0.01f);
  ExpectNear(Eye().Position(), {100, 2, 87}, 0.0001f);
  CameraFallow::EnableShakeEffect(0.5f, 0.1f);
  camera.UpdateCamera(0.05f);
  // The shake is delayed by 0.1 s: nothing moves after 0.05 s, and the next frame, at 0.11 s, is
  // past the delay.
  ExpectNear(Eye().Position(), {100, 2, 87}, 0.0001f);
  camera.UpdateCamera(0.06f);
  EXPECT_GT(Distance(Eye().Position(), {100, 2, 87}), 0.01f);
  Run(camera, 6);
  ExpectNear(Eye().Position(), {100, 2, 87}, 0.001f);
}

}  // namespace
