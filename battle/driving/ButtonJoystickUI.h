#pragma once

#include "battle/driving/DrivingControl.h"

// Drives with buttons. The throttle has four steps and stays where it is set: a key, a swipe along the column of its
// buttons, or a tap above or below the active one changes it by one step; a held key repeats that. Turns last as long
// as their buttons are held.
class ButtonJoystickUI final : public DrivingControl {
public:
  explicit ButtonJoystickUI(Ref<engine::Node> UIObj);

  void ActiveJoystick(bool Active) override;
  void UpdateJoystick(float DeltaTime) override;
  void OnApplicationFocus(bool Focus) override;
  void InitCustomScreenPos() override;
  void UpdateSwitchPCControlMode();
  void ClearButtonJoystickState(bool KeepState);  // releases all controls
  void OnJoystickStop();

  const Ref<engine::Node> JoystickUITran;
  JoystickButton JoystickUp, JoystickHalfUp, JoystickStop, JoystickDown, JoystickLeft, JoystickRight;

private:
  enum class Throttle { Back, Stop, Half, Full };

  void BindThrottle();
  void UpdateJoystickMState(bool up);
  void StepByKeys(float DeltaTime);
  void RaiseByKey();
  void OnStopPressUp(engine::Vec2 position);
  void FollowTurnFinger();
  void Turn(const VehicleBase& vehicle);
  void Light(const VehicleBase& vehicle);

  Throttle joystickMState_ = Throttle::Stop;
  std::uint32_t stepped_ = 0;  // the newest press that has changed the throttle
  float heldTime_ = 0;         // s that a key of the throttle has been held since its last step
  int joystickRState_ = 0;     // -1 left, 1 right
  const JoystickButton* activeJoystickButton_ = nullptr;  // the active one of the throttle
  engine::Vec2 cachedStopPosition_;                       // where a touch of the throttle began
};
