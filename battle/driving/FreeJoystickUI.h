#pragma once

#include "battle/driving/DrivingControl.h"

namespace engine {
struct Touch;
class Widget;
}  // namespace engine

// Drives with a joystick: a finger moves a ball away from its centre, forwards, backwards or sideways. The farther, the
// faster the vehicle drives. Releasing it stops the vehicle.
class FreeJoystickUI final : public DrivingControl {
public:
  explicit FreeJoystickUI(Ref<engine::Node> UIObj);

  void UpdateJoystick(float DeltaTime) override;
  void OnApplicationFocus(bool Focus) override;
  void InitCustomScreenPos() override;
  void OnJoystickStop();

  static constexpr float MAX_RADIUS = 100;  // units, where the ball stops and the vehicle is fastest

private:
  struct Way {
    int turn = 0, drive = 0;  // -1 left, 1 right; -1 back, 1 forward
  };

  void BindArrow(const JoystickButton& arrow, int drive);
  void OnJoystickPress(int drive, int finger);
  const engine::Touch* Finger() const;  // the one that moves the ball, or null
  void LeadBall(float DeltaTime);
  static Way WayTo(engine::Vec2 finger, Way before);
  void Light(const VehicleBase& vehicle);

  Way wanted_, way_;  // what the finger asks for, and what the vehicle does: while it doesn't obey, they can differ
  Ref<engine::Node> joystickPad_;
  Ref<engine::Widget> joystickBall_;
  JoystickButton joystickUp_, joystickStop_, joystickDown_, joystickLeft_, joystickRight_;
  float cachedDistance_ = 0;  // of the finger from the middle, units
};
