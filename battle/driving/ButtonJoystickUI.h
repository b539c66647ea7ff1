#pragma once

#include "battle/driving/DrivingControl.h"

#include <array>

// Drives with buttons. The throttle has four steps and stays where it is set: a key, a swipe along the column of its
// buttons, or a tap above or below the active one changes it by one step; a held key repeats that. Turns last as long
// as their buttons are held.
class ButtonJoystickUI final : public DrivingControl {
public:
  explicit ButtonJoystickUI(Ref<engine::Node> UIObj);

  void ActiveJoystick(bool Active) override;
  void UpdateJoystick(float DeltaTime) override;
  void OnApplicationFocus(bool Focus) override;
  void OnShowArenaCanvas(bool Shown) override;
  void InitCustomScreenPos() override;
  void UpdateSwitchPCControlMode();
  void ClearButtonJoystickState(bool KeepState);  // releases all controls
  void OnJoystickStop();
  void ReleaseTurn();  // hidden buttons don't receive release events

  const Ref<engine::Node> JoystickUITran;
  JoystickButton JoystickUp, JoystickHalfUp, JoystickStop, JoystickDown, JoystickLeft, JoystickRight;

private:
  enum class Throttle { Back, Stop, Half, Full };
  enum Side { Left, Right };

  void BindThrottle();
  void BindTurn(Side side, BattleAction action, bool DrivingGuide::* forbidden);
  void UpdateJoystickMState(bool up);
  void StepByKey(bool up, bool DrivingGuide::* forbidden);
  void StepByHeldKey(float DeltaTime);
  void OnStopPressUp(engine::Vec2 position);
  void OnJoystickLRPress(Side side, bool press, int finger);
  void FollowTurnFinger();
  void ApplyHeldTurn();
  void TurnByHeldKeys();
  void TurnAfterChat(float DeltaTime);
  void UpdateVehicleLostControl(bool lost);
  void Light(const VehicleBase& vehicle);

  Throttle joystickMState_ = Throttle::Stop;
  float heldTime_ = 0;      // s that a key of the throttle has been held since its last step
  float heardTime_ = 0;     // s since the player typed
  int joystickRState_ = 0;  // -1 left, 1 right
  std::array<bool, 2> lrButtonPressState_{};
  int turnFinger_ = -1;                                   // holds an arrow; -1: none
  bool vehicleLostControlFlag_ = false;                   // in the last frame
  bool stopped_ = false;                                  // the vehicle had to stop in the last frame
  const JoystickButton* activeJoystickButton_ = nullptr;  // the active one of the throttle
  engine::Vec2 cachedStopPosition_;                       // where a touch of the throttle began
};
