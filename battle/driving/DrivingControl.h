#pragma once

#include "battle/driving/JoystickButton.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "io/input/Joystick.h"

enum class BattleAction : std::uint8_t;

// Base of the two touch controls that drive the player's vehicle: it finds the vehicle, and has the buttons that move a
// helicopter sideways. The battle's screen calls UpdateJoystick each frame and forwards events.
class DrivingControl : public Tracked {
public:
  virtual void ActiveJoystick(bool Active);  // this control is used and shown
  virtual void UpdateJoystick(float DeltaTime) = 0;
  virtual void OnApplicationFocus(bool Focus) = 0;
  virtual void OnShowArenaCanvas(bool Shown) = 0;  // the battle's controls were shown or hidden
  virtual void InitCustomScreenPos() = 0;          // puts them where the player has moved them

  static Ref<VehicleBase> OwnVehicle();  // empty while they watch another vehicle
  static bool IsRaceCompleted();
  static bool IsVehicleLostControl();

protected:
  explicit DrivingControl(Ref<engine::Node> UIObj);

  static bool IsGameReady();  // the countdown is over
  // Once, when the countdown ends or the battle's connection is back: what is held now takes effect.
  bool HasBegun();
  static bool MustStop(const VehicleBase& vehicle);
  static bool HoldsKey(BattleAction action, bool DrivingGuide::* forbidden);
  static void Steer(const VehicleBase& vehicle, engine::Vec2 way, float strength);

  void UpdateShiftButtonState();  // the buttons are there while the player has a helicopter
  void ReleaseShift();
  void RestoreShift();     // sends the held buttons to the vehicle again
  void ShiftByHeldKeys();  // whose press the battle hasn't heard, or has forgotten
  void LightShift(bool movable);
  virtual void TakeShiftFinger(int finger) { Joystick::Ins().JoystickTouchID = finger; }

  Ref<engine::Node> mUIObj;
  bool bActiveJoystick = true;
  JoystickButton mShiftLeft, mShiftRight;

private:
  void BindShift(JoystickButton& button, bool& held, BattleAction action);
  void OnMoveShift(bool& held, bool press, int finger);

  Ref<engine::Node> shiftButtonRoot_;
  bool pressShiftLeft_ = false, pressShiftRight_ = false, newestIsLeft_ = false, wasReady_ = false;
};
