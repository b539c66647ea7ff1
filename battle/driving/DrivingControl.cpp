#include "battle/driving/DrivingControl.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/BattleActions.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "io/input/InputSubsystem.h"
#include "ui/controls/CanvasEventListener.h"

using engine::Vec2;

DrivingControl::DrivingControl(Ref<engine::Node> UIObj)
    : mUIObj(UIObj),
      mShiftLeft(GameActor::GetGameObject(UIObj, "ShiftLeftButton")),
      mShiftRight(GameActor::GetGameObject(UIObj, "ShiftRightButton")),
      shiftButtonRoot_(GameActor::GetGameObject(UIObj, "ShiftButton")) {
  Joystick::ResetJoystick(true);
  BindShift(mShiftLeft, pressShiftLeft_, BattleAction::SlideLeft);
  BindShift(mShiftRight, pressShiftRight_, BattleAction::SlideRight);
  UpdateShiftButtonState();
}

void DrivingControl::ActiveJoystick(bool Active) {
  bActiveJoystick = Active;
  Joystick::Ins().RotateState = 0;
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->HalfSpeed = false;
  if (mUIObj) mUIObj->SetActive(Active);
}

// ---- the player's vehicle

Ref<VehicleBase> DrivingControl::OwnVehicle() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->IsLocalVehicle() ? vehicle : nullptr;
}

bool DrivingControl::IsGameReady() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena && (arena->IsGameReady() || DrivingGuide::Forbids(&DrivingGuide::IsGuidePause));
}

bool DrivingControl::HasBegun() {
  const bool ready = IsGameReady();
  return !std::exchange(wasReady_, ready) && ready;
}

bool DrivingControl::IsRaceCompleted() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->RacingVehicle && (vehicle->RaceCompleted || vehicle->RaceOver);
}

bool DrivingControl::IsVehicleLostControl() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  return vehicle && vehicle->VehicleLostControl;
}

bool DrivingControl::MustStop(const VehicleBase& vehicle) {
  return vehicle.IsLastFrameHutBunker || vehicle.IsDie() || !vehicle.CanMove() ||
         vehicle.ResetClientJoysticAndFireToStop;
}

bool DrivingControl::HoldsKey(BattleAction action, bool DrivingGuide::* forbidden) {
  return !DrivingGuide::Forbids(forbidden) && InputSubsystem::TakeHeldKey(BattleActions::Key(action));
}

void DrivingControl::Steer(const VehicleBase& vehicle, Vec2 way, float strength) {
  const float length = Length(way);
  if (length > 0) way = way * (1 / length);
  if (vehicle.Confusion) way.x = -way.x;
  Joystick::Ins().JoystickPosition = way;
  Joystick::Ins().MoveSpeedFlagValue = strength;
}

// ---- sideways movement

void DrivingControl::UpdateShiftButtonState() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  const bool slides = vehicle && vehicle->IsHelicopter();
  if (shiftButtonRoot_) shiftButtonRoot_->SetActive(slides);
  if (!slides && (pressShiftLeft_ || pressShiftRight_)) ReleaseShift();
}

void DrivingControl::BindShift(JoystickButton& button, bool& held, BattleAction action) {
  const auto press = [this, &held](bool down) {
    return [this, &held, down](Ref<engine::Node>, int finger, Vec2) {
      if (const auto vehicle = VehicleLocalPlayer::GetVehicle(); vehicle && down) vehicle->ClearCachedVehicleMovement();
      OnMoveShift(held, down, finger);
    };
  };
  if (const auto listener = CanvasEventListener::Get(button.UIObject)) {
    listener->onDown += {*this, press(true)};
    listener->onUp += {*this, press(false)};
  }
  BattleActions::BindKeys(
      *this, action, [this, &held] { OnMoveShift(held, true, -1); }, [this, &held] { OnMoveShift(held, false, -1); });
}

void DrivingControl::OnMoveShift(bool& held, bool press, int finger) {
  TakeShiftFinger(press ? finger : -1);
  const bool left = &held == &pressShiftLeft_;
  if (press && IsRaceCompleted()) return;
  if (DrivingGuide::Forbids(left ? &DrivingGuide::IsForbidKeyCodeA : &DrivingGuide::IsForbidKeyCodeD)) return;
  held = press;
  if (press) newestIsLeft_ = left;
  if (IsGameReady() && !IsVehicleLostControl()) RestoreShift();
}

void DrivingControl::ReleaseShift() {
  OnMoveShift(pressShiftLeft_, false, -1);
  OnMoveShift(pressShiftRight_, false, -1);
}

void DrivingControl::RestoreShift() {
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  if (!player) return;
  // As with turns, the newest of two opposite keys counts.
  player->OnShiftLeft(pressShiftLeft_ && (newestIsLeft_ || !pressShiftRight_));
  player->OnShiftRight(pressShiftRight_ && !(newestIsLeft_ && pressShiftLeft_));
}

void DrivingControl::ShiftByHeldKeys() {
  pressShiftLeft_ |= HoldsKey(BattleAction::SlideLeft, &DrivingGuide::IsForbidKeyCodeA);
  pressShiftRight_ |= HoldsKey(BattleAction::SlideRight, &DrivingGuide::IsForbidKeyCodeD);
}

void DrivingControl::LightShift(bool movable) {
  mShiftLeft.Active(pressShiftLeft_ || !movable, !movable);
  mShiftRight.Active(pressShiftRight_ || !movable, !movable);
}
