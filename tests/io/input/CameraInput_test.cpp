/*
 * Plays touches, wheel turns and focus changes into a UI rig and checks how far the camera turns
 * (x, y) and zooms (z) in the next frame. Turns are measured from the finger's last position,
 * which the input singleton keeps between calls, so the calls within a test build on each other.
 * Vehicle switches between arena and showroom behaviour and allows or forbids zooming.
 */
#include "io/input/CameraInput.h"

#include "engine/input.h"
#include "engine/input_script.h"
#include "io/input/Joystick.h"
#include "scene/camera/FollowedVehicle.h"
#include "tests/rig/UiRig.h"
#include "ui/controls/CanvasEventListener.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;

struct Vehicle : FollowedVehicle {
  bool fights = true, zooms = true;
  bool ArenaVehicle() const override { return fights; }
  bool CanZoomCamera() const override { return zooms; }
};

class Camera : public testing::Test {
protected:
  // All events of one call land in the same frame; an empty list shows what goes on without new
  // input.
  Vec3 After(std::initializer_list<const char*> events) {
    for (const char* event : events) engine::PlayInput(event);
    game.Step(0.03);  // one frame later
    return CameraInput::Ins().GetVehicleCameraAxis(&vehicle);
  }

  UiRig game;
  Vehicle vehicle;
};

TEST_F(Camera, FollowsTheFingerThatDoesNotDrive) {
  Joystick::Ins().drives = [](const engine::Touch& touch) { return touch.finger == 1; };
  EXPECT_EQ(After({"touch 1 down 100 100", "touch 2 down 900 300"}), Vec3());
  EXPECT_TRUE(vehicle.ReleaseAimedTarget);
  // From 900 to 910 and from 300 to 295; the 50 pixels of the driving finger don't count.
  EXPECT_EQ(After({"touch 1 move 150 100", "touch 2 move 910 295"}), Vec3(10, -5, 0));
  EXPECT_EQ(After({"touch 2 up 950 295"}), Vec3());
  EXPECT_FALSE(vehicle.ReleaseAimedTarget);
}

TEST_F(Camera, DoesNotZoomWhileTheOtherFingerPressesAButton) {
  CanvasEventListener::AddTouchFingerID(1);
  After({"touch 1 down 100 100", "touch 2 down 900 300"});
  EXPECT_EQ(After({"touch 2 move 950 300"}).z, 0);
  CanvasEventListener::RemoveTouchFingerID(1);
  // The step doesn't grow with the distance: 39 pixels further apart give 8.75 here, and 10 pixels
  // closer give -8.75 in the pinch below.
  EXPECT_EQ(After({"touch 2 move 990 300"}).z, 8.75f);
}

TEST_F(Camera, LetsGoWhenTheWindowLosesTheFocus) {
  After({"touch 2 down 900 300"});
  EXPECT_EQ(After({"focus off"}), Vec3());
  EXPECT_FALSE(vehicle.ReleaseAimedTarget);
  EXPECT_EQ(After({"focus on", "touch 2 down 100 100"}), Vec3());  // no jump from the old position
}

TEST_F(Camera, SlowsDownGraduallyInTheShowroom) {
  vehicle.fights = false;
  After({"touch 0 down 500 300"});
  EXPECT_EQ(After({"touch 0 move 510 300"}).x, 5);
  // Half of the 10 pixels came at once; without input the value halves again in each of these
  // frames: 5, 2.5, 1.25.
  EXPECT_EQ(After({}).x, 2.5f);
  EXPECT_EQ(After({}).x, 1.25f);
}

TEST_F(Camera, StandsStillWhereItIsBlocked) {
  auto& input = CameraInput::Ins();
  After({"touch 0 down 500 300"});
  input.BlockCameraAxisLeft = input.BlockCameraAxisUp = true;
  EXPECT_EQ(After({"touch 0 move 490 310"}), Vec3());
  // The blocked move still updated the last position, so this one is measured from (490, 310).
  EXPECT_EQ(After({"touch 0 move 500 300"}), Vec3(10, -10, 0));
  input.BlockCameraAxis = true;
  EXPECT_EQ(After({"touch 0 move 900 100"}), Vec3());
  EXPECT_FALSE(vehicle.ReleaseAimedTarget);
  input.BlockCameraAxis = input.BlockCameraAxisLeft = input.BlockCameraAxisUp = false;
  EXPECT_EQ(After({"touch 0 move 950 150"}), Vec3()) << "the finger has moved meanwhile: no jump";
  EXPECT_EQ(After({"touch 0 move 940 150"}), Vec3(-10, 0, 0));
}

TEST_F(Camera, ZoomsByFingersAndWheel) {
  After({"touch 0 down 500 300", "touch 1 down 600 300"});
  EXPECT_EQ(After({"touch 1 move 590 300"}).z, -8.75f);
  EXPECT_EQ(After({}).z, 0);
  After({"touch 0 up 500 300", "touch 1 up 590 300"});

  float zoom = After({"wheel 1"}).z;
  EXPECT_EQ(zoom, 8.75f);
  for (int frame = 0; frame < 10; ++frame) zoom += After({}).z;
  EXPECT_EQ(zoom, 4 * 8.75f);  // continues briefly, then stops

  vehicle.zooms = false;
  EXPECT_EQ(After({"wheel 1"}).z, 0);
}

}  // namespace
