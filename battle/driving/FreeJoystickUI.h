#pragma once

#include "battle/driving/DrivingControl.h"

namespace engine {
class Widget;
}

// Drives with a joystick: a finger moves a ball away from its centre, forwards, backwards or sideways. The farther, the
// faster the vehicle drives. Releasing it stops the vehicle.
class FreeJoystickUI final : public DrivingControl {
public:
  explicit FreeJoystickUI(Ref<engine::Node> UIObj);

  void UpdateJoystick(float DeltaTime) override;
  void OnApplicationFocus(bool Focus) override;
  void OnShowArenaCanvas(bool Shown) override;
  void InitCustomScreenPos() override;
  void OnJoystickStop();

  static constexpr float MAX_RADIUS = 100;  // units, where the ball stops and the vehicle is fastest

private:
  struct Way {
    int turn = 0, drive = 0;  // -1 left, 1 right; -1 back, 1 forward
  };

  void BindArrow(JoystickButton& arrow, int drive);
  void OnJoystickPress(int drive, int finger);
  void OnJoystickRelease(int finger);
  void TakeShiftFinger(int finger) override;
  void LeadBall(float DeltaTime, Way& way);
  static Way WayTo(engine::Vec2 finger, Way before);
  void UpdateVehicleLostControl(bool lost);
  void Light(const VehicleBase& vehicle);

  Way way_, lostControlRealWay_;  // the second one waits until the vehicle responds again
  Ref<engine::Node> joystickPad_;
  Ref<engine::Widget> joystickBall_;
  JoystickButton joystickUp_, joystickStop_, joystickDown_, joystickLeft_, joystickRight_;
  bool trackTouch_ = false;   // a finger moves the ball
  float cachedDistance_ = 0;  // of the finger from the middle, units
  bool vehicleLostControlFlag_ = false;
};
