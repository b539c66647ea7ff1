/*
 * Provides a vehicle whose pose is plain data and a loop that advances game and camera together. A
 * test sets the vehicle's fields, runs some frames and compares the eye with the place it expects.
 */
#pragma once

#include "core/event/TimerSubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"
#include "tests/scene/SceneTest.h"

// A vehicle with the position and the view direction that the test sets.
struct TestVehicle : FollowedVehicle {
  // The aimed point is 60 m ahead of the vehicle.
  engine::Vec3 at{100, 2, 100}, aim{100, 0, 160};
  float yaw = 0, pitch = 0;
  engine::Vec3 input;
  CameraData data;

  CameraData GetCameraData() const override { return data; }
  bool IsReadyForCamera() const override { return true; }
  engine::Vec3 GetCameraTargetPosition(bool) const override { return at; }
  engine::Quat GetCameraRotation() const override { return engine::FromEuler({pitch, yaw, 0}); }
  float GetCameraFollowAngle() const override { return yaw; }
  engine::Vec3 GetCameraAimedTargetPosition() const override { return aim; }
  engine::Vec3 GetCachedCamAixsDelta() const override { return input; }
};

struct CameraTest : SceneTest {
  CameraTest()
      : SceneTest({Subsystem<ResourceSubsystem>("ResourceSubsystem"), Subsystem<TimerSubsystem>("TimerSubsystem")}) {}

  void Run(CameraFallow& camera, float seconds, float length = 0.033f) {
    // Rounds up to whole frames: 0.03 s is one frame of 0.033 s, and 0.1 s is four.
    for (float time = 0; time < seconds; time += length) {
      // The game goes first, so the camera works with the scene as it is in this frame.
      game.Step(length);
      camera.UpdateCamera(length);
    }
  }
  // Looked up anew on each call, so it stays valid when the scene's camera is replaced.
  static engine::Node& Eye() { return GameActor::GetCachedCamera()->Node(); }
  static void ExpectNear(engine::Vec3 is, engine::Vec3 wanted, float by = 0.01f) {
    EXPECT_LT(Distance(is, wanted), by) << is.x << " " << is.y << " " << is.z;
  }

  TestVehicle vehicle;
};
