/*
 * Operates the lobby's camera as a player would, with scripted touches, and measures its direction
 * and distance from the middle of the vehicle. Each frame advances the clock, steps the engine,
 * which handles the touches, and then updates the camera. Expected distances are multiples of the
 * normal 9.5 m. The camera eases towards its goals, so most checks first run a few seconds until
 * it rests.
 */
#include "scene/camera/DepotCameraFollow.h"

#include "core/util/Geometry.h"
#include "engine/input_script.h"
#include "scene/camera/CameraView.h"
#include "tests/scene/LobbyTest.h"

#include <cmath>

namespace {

using engine::Vec2;
using engine::Vec3;

struct LobbyCamera : LobbyTest {
  LobbyCamera() {
    vehicle.SetCameraFallow(&camera);
    // Lets the camera reach its normal place, so that each test starts from rest.
    Run(2);
  }
  void Frame(float length) {
    ui.clock.Advance(length);
    ui.engine.Step(length);
    camera.UpdateCamera(length);
  }
  void Run(float seconds, float length = 1 / 30.f) {
    // Half a frame is subtracted so that rounding errors in the sum can't add a frame: 2 seconds
    // at 1/30 are 60 frames. Even a very short time gives one frame.
    for (float time = 0; time < seconds - length / 2; time += length) Frame(length);
  }
  static void Touch(int finger, const char* what, Vec2 at) {
    engine::PlayInput("touch " + std::to_string(finger) + " " + what + " " + std::to_string(at.x) + " " +
                      std::to_string(at.y));
  }
  // A swipe that takes up to half a second.
  void Swipe(Vec2 way, float length = 1 / 30.f) {
    const Vec2 from{600, 400};
    Touch(0, "down", from);
    Frame(length);
    for (float time = length; time < 0.5f + length / 2; time += length) {
      // Time runs up to half a second, so twice the time is the part of the way that is done.
      Touch(0, "move", from + way * (time * 2));
      Frame(length);
    }
    Touch(0, "up", from + way);
    Frame(length);
  }
  // Moves two fingers apart or together.
  void Pinch(bool apart, float seconds) {
    Touch(0, "down", {600, 400});
    Touch(1, "down", {700, 400});
    Run(0.04f);
    for (float time = 0; time < seconds; time += 1 / 30.f) {
      // The first finger stays in place. The distance between them goes from 100 towards 200 or
      // towards 0.
      Touch(1, "move", {700 + (apart ? 100 : -100) * time / seconds, 400});
      Run(0.03f);
    }
    Touch(0, "up", {600, 400});
    Touch(1, "up", {700, 400});
    Run(0.04f);
  }
  Vec3 Middle() const { return stand->Position() + Vec3{0, 1.2f, 0}; }
  float Yaw() const { return eye->Euler().y; }
  float Pitch() const { return GameUtil::Signed180(eye->Euler().x); }
  float Reach() const { return Distance(eye->Position(), Middle()); }

  Vehicle vehicle;
  DepotCameraFollow camera{vehicle};
};

TEST_F(LobbyCamera, LooksAtTheVehicleFromItsDistance) {
  EXPECT_EQ(camera.GetTargetHelperPos(), stand);
  ASSERT_TRUE(camera.GetBulletTargetPos());
  EXPECT_EQ(camera.GetBulletTargetPos()->Parent(), stand);
  EXPECT_NEAR(Reach(), 9.5f, 0.01f);
  EXPECT_LT(Angle(eye->Forward(), Middle() - eye->Position()), 0.1f);
  // In the lobby this is the eye's own position, not the vehicle's as in battle.
  EXPECT_EQ(CameraView::Ins().CameraTargetPosition, eye->Position());
  EXPECT_EQ(DepotCameraFollow::Of(&vehicle), &camera);
  EXPECT_FALSE(DepotCameraFollow::Of(nullptr));
}

TEST_F(LobbyCamera, TurnsWithTheFingerAndComesToRest) {
  std::vector<float> turns, tilts;
  // The same swipe at three frame rates. The camera isn't put back to its old heading, so each
  // round measures changes from where it began.
  for (const float length : {1 / 30.f, 1 / 60.f, 1 / 144.f}) {
    const float yaw = Yaw(), pitch = Pitch();
    Swipe({300, -300}, length);
    const float atRelease = GameUtil::DeltaAngle(yaw, Yaw());
    Run(3, length);
    turns.push_back(GameUtil::DeltaAngle(yaw, Yaw()));
    tilts.push_back(Pitch() - pitch);
    EXPECT_GT(turns.back(), atRelease + 5) << "continues to turn after the release";
    const Vec3 rest = eye->Position();
    Run(0.5f, length);
    EXPECT_LT(Distance(eye->Position(), rest), 0.02f);
    // Tilts the camera back down, or the next round would start closer to the upper limit and
    // measure less.
    Swipe({0, 300}, length);
    Run(3, length);
  }
  // Makes sure that the swipe had a clear effect, since the tolerances below are fractions of
  // these values.
  EXPECT_GT(turns[0], 30);
  EXPECT_GT(tilts[0], 5);
  for (const std::size_t i : {1u, 2u}) {
    EXPECT_NEAR(turns[i], turns[0], 0.12f * turns[0]) << i;
    EXPECT_NEAR(tilts[i], tilts[0], 0.15f * tilts[0]) << i;
  }
}

TEST_F(LobbyCamera, StaysBetweenGroundAndRoof) {
  // Far more swipes than the range needs, with a check after each, so a limit that is exceeded for
  // a moment would be noticed too.
  for (int i = 0; i < 8; ++i) {
    Swipe({0, -400});
    EXPECT_LT(Pitch(), 60.1f);
  }
  EXPECT_GT(Pitch(), 50);
  for (int i = 0; i < 20; ++i) {
    Swipe({0, 400});
    EXPECT_GT(Pitch(), 0.9f);
  }
  EXPECT_LT(Pitch(), 5);
}

TEST_F(LobbyCamera, ZoomsWithoutTurning) {
  const float yaw = Yaw();
  Pinch(true, 0.8f);
  Run(2);
  // Fingers moving apart bring the camera closer, down to 7.1 m; moving together they send it out
  // to 12.8 m.
  EXPECT_NEAR(Reach(), 0.75f * 9.5f, 0.02f);
  Pinch(false, 1.2f);
  Run(2);
  EXPECT_NEAR(Reach(), 1.35f * 9.5f, 0.02f);
  EXPECT_NEAR(Yaw(), yaw, 0.5f);
}

TEST_F(LobbyCamera, RespectsLockedDirections) {
  using enum CameraRotateLockType;
  // Says for each lock whether a diagonal swipe may still turn and tilt the camera, and at which
  // multiple of 9.5 m it rests. The two locks that include the zoom rest further out.
  const struct {
    CameraRotateLockType lock;
    bool turns, tilts;
    float distance;
  } cases[] = {{None, true, true, 1},
               {Horizontal, false, true, 1},
               {Vertical, true, false, 1},
               {VerticalOrZoom, true, false, 1.35f},
               {Zoom, true, true, 1.35f}};
  for (const auto& [lock, turns, tilts, distance] : cases) {
    // Undoes the distance of the case before, which the lock may have changed.
    DepotCameraFollow::SetCameraDistance(9.5f);
    camera.SetCameraMoveLockType(lock);
    Run(4);
    const float yaw = Yaw(), pitch = Pitch();
    Swipe({300, -300});
    Run(1);
    EXPECT_EQ(std::abs(GameUtil::DeltaAngle(yaw, Yaw())) > 1, turns) << int(lock);
    EXPECT_EQ(std::abs(Pitch() - pitch) > 1, tilts) << int(lock);
    EXPECT_NEAR(Reach(), distance * 9.5f, 0.05f) << int(lock);
  }
}

TEST_F(LobbyCamera, FliesToPartsAndBack) {
  // Parts are seen from outside and from slightly above.
  const auto side = [this](Vec3 part) {
    // Compares directions on the ground, as seen from the middle of the vehicle. 0 means that the
    // camera is on the part's side.
    return Angle(GameUtil::Flat(eye->Position() - Middle()), GameUtil::Flat(part - Middle()));
  };
  const auto plate = AddBox(Middle() + Vec3{1.5f, 0, 0}, engine::kOne * 0.2f, hall);
  camera.AimTargetObject(plate, EVehicleEquipmentType::Equipment_ArmorRight, 0);
  Run(4);
  EXPECT_LT(side(plate->Position()), 2);
  EXPECT_NEAR(Reach(), 0.65f * 9.5f, 0.05f);
  // The last argument turns the view away from the part, here by 20 degrees.
  camera.AimTargetObject(plate, EVehicleEquipmentType::Equipment_MainCannon, -20);
  Run(4);
  EXPECT_NEAR(side(plate->Position()), 20, 2);
  const auto gun = engine::Node::New("gun");  // its model is a child node
  AddBox(Middle() + Vec3{0, 0.5f, 2}, engine::kOne * 0.2f, hall)->SetParent(gun);
  camera.AimTargetObject(gun, EVehicleEquipmentType::Equipment_MainCannon, -20);
  Run(4);
  EXPECT_NEAR(side(Middle() + engine::kForward), 20, 2);
  EXPECT_NEAR(Reach(), 9.5f, 0.05f) << "includes the barrel";

  // A flagpole is only shown if it has a flag.
  const auto pole = engine::Node::New("flag_p");
  camera.AimTargetObject(pole, EVehicleEquipmentType::Equipment_None, -20);
  Run(4);
  // A pole without a mesh gives nothing to look at, so the camera keeps its normal distance.
  EXPECT_NEAR(Reach(), 9.5f, 0.05f);
  AddBox(Middle() + Vec3{0, 1, -2}, engine::kOne * 0.2f, hall)->SetParent(pole);
  camera.AimTargetObject(pole, EVehicleEquipmentType::Equipment_None, -20);
  Run(4);
  // A flag is seen straight from its side, although 20 degrees were asked for.
  EXPECT_LT(side(Middle() - engine::kForward), 2);
  // The part disappears while the camera is aimed at it, and the camera must return to its normal
  // distance by itself.
  engine::DestroyNow(pole);
  Run(3);
  EXPECT_NEAR(Reach(), 9.5f, 0.05f);

  camera.AimTargetObject(camera.GetBulletTargetPos(), EVehicleEquipmentType::Equipment_Bullet, -40);
  Run(4);
  EXPECT_NEAR(Reach(), 1.1f * 9.5f, 0.05f);
  const Vec3 shown = GameActor::GetCachedCamera()->WorldToViewport(camera.GetBulletTargetPos()->Position());
  // Viewport values run from 0 to 1 across the picture, and a positive z is in front of the
  // camera.
  EXPECT_TRUE(shown.x > 0.05f && shown.x < 0.95f && shown.y > 0.05f && shown.z > 0) << shown.x << " " << shown.y;
  camera.AimTargetObject({}, EVehicleEquipmentType::Equipment_None, 0);

  // Touches before and during the flight don't turn the camera afterwards.
  Swipe({300, 0});
  camera.SetFarDepotCamera();
  Touch(0, "down", {300, 300});
  Run(2);
  Touch(0, "move", {900, 300});
  Run(2);
  EXPECT_LT(side({6.5f, 0, -10}), 2);
  const Vec3 far = eye->Position();
  camera.RestDepotCamera();
  Run(0.04f);
  // One frame after the call the eye has moved less than 1 m, so the way back is a flight, not a
  // jump.
  EXPECT_LT(Distance(eye->Position(), far), 1) << "starts from the current position";
  Run(3);
  EXPECT_LT(side({6.5f, 0, -10}), 2);
  camera.ResetCamaraParam();
  // No frame has run since the reset, so it places the eye at once.
  EXPECT_LT(eye->Position().z, Middle().z);
  EXPECT_LT(Angle(eye->Forward(), Middle() - eye->Position()), 0.1f);
}

TEST_F(LobbyCamera, RotatesAutomaticallyAndStopsOutsideTheLobby) {
  const Vec3 start = eye->Position();
  int ends = 0;
  camera.SetCameraAutoRotate(360, 2, [&] { ++ends; }, false);
  Run(1);
  // After half a turn the eye is opposite its start. The two positions then add up to twice the
  // middle, except for the height, which stays that of the start.
  EXPECT_LT(Distance(eye->Position() + start, 2 * Middle() + Vec3{0, 2 * (start.y - Middle().y), 0}), 0.5f);
  Run(1.1f);
  EXPECT_EQ(ends, 1);
  EXPECT_LT(Distance(eye->Position(), start), 0.1f);

  StageSubsystem::EnterArenaStage();
  // Outside the lobby the camera must leave the eye alone, so it stays where the test puts it.
  eye->SetPosition({});
  Run(1);
  EXPECT_EQ(eye->Position(), Vec3());
}

}  // namespace
