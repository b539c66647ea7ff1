/*
 * Checks how a finger on the joystick becomes a driving direction. The tests press an object of
 * the layout and most then move the same finger with Lead, whose offsets count from JoystickPad.
 * The answer is read from the static Joystick and not from the control, so a test sees what was
 * passed on for driving. A zero direction is expected after the finger is lifted, when the focus
 * is lost, during the countdown and while the vehicle can't move.
 */
#include "battle/driving/FreeJoystickUI.h"

#include "tests/battle/driving/TestDriver.h"

namespace {

using engine::Vec2;

struct Stick : TestDriver<FreeJoystickUI> {
  Stick() : TestDriver("CanvasJoystick1") {}
  Vec2 Lead(Vec2 finger) {
    Touch("move", "JoystickPad", finger);
    Frame();  // a new direction takes effect in the second frame
    return Joystick::GetPosition();
  }
};

TEST_F(Stick, DrivesWhereTheFingerPoints) {
  Touch("down", "PadUp");
  const struct {
    Vec2 finger, way;
    int gear;
  } cases[] = {
      {{0, 30}, {0, 1}, 2},
      {{50, 0}, {0, 1}, 3},  // too close to the centre to turn while driving
      {{0, -150}, {0, -1}, 5},
      {{0, 100}, {0, 1}, 5},
  };
  // The cases share one touch, so their order matters: {50, 0} keeps the direction forward that
  // {0, 30} has set. The gear grows with the distance from the centre: 30 gives 2, 50 gives 3, and
  // both 100 and 150 give 5.
  for (const auto& [finger, way, gear] : cases) {
    EXPECT_EQ(Lead(finger), way) << finger.x << " " << finger.y;
    EXPECT_EQ(Joystick::GetMoveSpeedFlag(), gear);
  }
  EXPECT_GT(Lead({70, 0}).x, 0.7f);
  EXPECT_EQ(Touch("up", "JoystickPad", {70, 0}), Vec2());
}

TEST_F(Stick, CanBeTouchedOnItsBall) {
  Touch("down", "JoystickBall");
  EXPECT_EQ(Lead({0, 80}), Vec2(0, 1));
}

TEST_F(Stick, TurnsAStandingVehicle) {
  Touch("down", "PadRight");
  EXPECT_EQ(Lead({10, 0}), Vec2(1, 0));
  EXPECT_EQ(Lead({-90, 5}), Vec2(-1, 0));
}

TEST_F(Stick, KeepsItsBallInTheRing) {
  const auto ball = GameActor::GetGameObject(root, "JoystickBall");
  Touch("down", "PadUp");
  Lead({0, 150});
  // The finger is 150 units above the centre, but the ball stops at 100.
  EXPECT_NEAR(ball->LocalPosition().y, 100, 0.1);
  Touch("up", "PadUp");
  EXPECT_EQ(ball->LocalPosition(), engine::Vec3());
}

TEST_F(Stick, StopsWhenItsFingerIsLost) {
  Touch("down", "PadUp");
  EXPECT_EQ(Lead({0, 90}), Vec2(0, 1));
  EXPECT_EQ(After("focus off"), Vec2());
}

TEST_F(Stick, HeldDuringTheCountdownDrivesFromItsEndOn) {
  arena->OnArenaGameStart(1, 1000, -1);
  Touch("down", "PadUp");
  EXPECT_EQ(Lead({0, 90}), Vec2());
  // 40 frames of 0.03 s are 1.2 s, longer than the countdown of 1 s. No touch event is sent
  // meanwhile, so the direction must come from the finger that is still down.
  for (int i = 0; i < 40; ++i) Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2(0, 1));
}

TEST_F(Stick, DrivesARespawnedVehicleWhileItIsStillHeld) {
  Touch("down", "PadUp");
  EXPECT_EQ(Lead({0, 90}), Vec2(0, 1));
  vehicle().SetCanMove(false);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2());
  vehicle().SetCanMove(true);
  Frame();
  EXPECT_EQ(Joystick::GetPosition(), Vec2(0, 1));
  EXPECT_EQ(Touch("up", "JoystickPad", {0, 90}), Vec2());
}

TEST_F(Stick, KeepsItsTouchWhenASidewaysKeyIsPressed) {
  Touch("down", "PadUp");
  After("key q down");
  EXPECT_EQ(Joystick::GetTouchID(), 1);
}

}  // namespace
