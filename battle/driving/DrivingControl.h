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
  virtual void InitCustomScreenPos() = 0;  // puts them where the player has moved them

  static Ref<VehicleBase> OwnVehicle();  // empty while they watch another vehicle
  static bool IsRaceCompleted();
  static bool IsVehicleLostControl();

protected:
  explicit DrivingControl(Ref<engine::Node> UIObj);

  static bool IsGameReady();  // the countdown is over
  static bool MustStop(const VehicleBase& vehicle);
  // Whether it obeys now. While it doesn't, its orders stay, and what is held then takes effect afterwards.
  static bool Obeys(const VehicleBase& vehicle) { return IsGameReady() && !vehicle.VehicleLostControl; }
  static void Steer(const VehicleBase& vehicle, engine::Vec2 way, float strength);

  // A finger on the button holds the action, as its key does. Each press counts as new for the vehicle.
  void BindButton(const JoystickButton& button, BattleAction action);
  static void BeginMovement();

  void UpdateShiftButtonState();  // the buttons are there while the player has a helicopter
  void Slide(const VehicleBase& vehicle);
  void LightShift(bool movable);

  Ref<engine::Node> mUIObj;
  bool bActiveJoystick = true;
  JoystickButton mShiftLeft, mShiftRight;

private:
  Ref<engine::Node> shiftButtonRoot_;
};
