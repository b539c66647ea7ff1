#include "battle/driving/FreeJoystickUI.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "engine/input.h"
#include "engine/ui/touch.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/CustomPosition.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;

FreeJoystickUI::FreeJoystickUI(Ref<engine::Node> UIObj)
    : DrivingControl(UIObj),
      joystickPad_(GameActor::GetGameObject(UIObj, "JoystickPad")),
      joystickBall_(GameActor::GetComponet<engine::Widget>(UIObj, "JoystickBall")),
      joystickUp_(GameActor::GetGameObject(UIObj, "PadUp")),
      joystickStop_(GameActor::GetGameObject(UIObj, "PadStop")),
      joystickDown_(GameActor::GetGameObject(UIObj, "PadDown")),
      joystickLeft_(GameActor::GetGameObject(UIObj, "PadLeft")),
      joystickRight_(GameActor::GetGameObject(UIObj, "PadRight")) {
  BindArrow(joystickUp_, 1);
  BindArrow(joystickDown_, -1);
  BindArrow(joystickLeft_, 0);
  BindArrow(joystickRight_, 0);
}

// ---- touch input

void FreeJoystickUI::BindArrow(JoystickButton& arrow, int drive) {
  const auto listener = CanvasEventListener::Get(arrow.UIObject);
  if (!listener) return;
  listener->onDown += {*this, [this, drive](Ref<engine::Node>, int finger, Vec2) { OnJoystickPress(drive, finger); }};
  listener->onUp += {*this, [this](Ref<engine::Node>, int finger, Vec2) { OnJoystickRelease(finger); }};
}

void FreeJoystickUI::OnJoystickPress(int drive, int finger) {
  if (trackTouch_) return;  // it follows the finger that it has
  Joystick::Ins().JoystickTouchID = finger;
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!vehicle || IsRaceCompleted()) return;
  way_.turn = 0;
  if (drive != 0) way_.drive = drive;
  if (way_.drive == 0 && !vehicle->RotateLocal()) way_.drive = 1;  // wheeled vehicles turn only while they drive
  trackTouch_ = true;
  cachedDistance_ = 0;
}

void FreeJoystickUI::OnJoystickRelease(int finger) {
  if (finger != Joystick::GetTouchID()) return;
  Joystick::Ins().JoystickTouchID = -1;
  OnJoystickStop();
}

// While a finger moves the joystick ball, it remains the joystick's touch.
void FreeJoystickUI::TakeShiftFinger(int finger) {
  if (!trackTouch_) DrivingControl::TakeShiftFinger(finger);
}

// ---- update in each frame

void FreeJoystickUI::UpdateJoystick(float DeltaTime) {
  UpdateShiftButtonState();
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!bActiveJoystick || !vehicle) return;
  if (HasBegun() && !vehicle->VehicleLostControl) RestoreShift();
  if (!IsGameReady()) return;
  if (IsRaceCompleted()) OnApplicationFocus(false);
  Way wanted = way_;
  LeadBall(DeltaTime, vehicle->VehicleLostControl ? lostControlRealWay_ : wanted);
  // When the direction changes, for example from forward to reverse, one frame without input lies between.
  const Way before = std::exchange(way_, wanted);
  const Vec2 way{float(before.turn == wanted.turn ? wanted.turn : 0),
                 float(before.drive == wanted.drive ? wanted.drive : 0)};
  // A finger that stays on the joystick takes effect again as soon as the vehicle can drive, such as after its respawn.
  Steer(*vehicle, MustStop(*vehicle) ? Vec2() : way, cachedDistance_ / MAX_RADIUS);
  Light(*vehicle);
  UpdateVehicleLostControl(vehicle->VehicleLostControl);
}

void FreeJoystickUI::LeadBall(float DeltaTime, Way& way) {
  if (!joystickBall_ || !joystickPad_) return;
  const std::span<const engine::Touch> touches = engine::Module<engine::Input>().Touches();
  const auto touch = std::ranges::find(touches, Joystick::GetTouchID(), &engine::Touch::finger);
  if (trackTouch_ && touch == touches.end()) {  // the release event was lost
    OnJoystickStop();
    way = {};
  }
  if (!trackTouch_) {
    cachedDistance_ = 0;
    return joystickBall_->Node().SetLocalPosition({});
  }
  const Vec2 finger = engine::FromScreen(*joystickPad_, touch->position);
  cachedDistance_ = Length(finger);
  const Vec2 ball = finger * (std::min(cachedDistance_, MAX_RADIUS) / std::max(cachedDistance_, 1e-3f));
  joystickBall_->Node().SetLocalPosition({ball.x, ball.y, 0});
  joystickBall_->color.a = engine::Lerp(joystickBall_->color.a, 0.75f, DeltaTime * 10);
  way = WayTo(finger, way);
}

// Four sectors of 90 degrees. A moving vehicle turns only if the finger is far from the centre.
FreeJoystickUI::Way FreeJoystickUI::WayTo(Vec2 finger, Way before) {
  if (std::abs(finger.y) >= std::abs(finger.x)) return {0, finger.y >= 0 ? 1 : -1};
  const bool far = Length(finger) >= 0.6f * MAX_RADIUS;
  return {before.drive != 0 && !far ? 0 : finger.x > 0 ? 1 : -1, before.drive};
}

void FreeJoystickUI::UpdateVehicleLostControl(bool lost) {
  if (!std::exchange(vehicleLostControlFlag_, lost) || lost) return;
  RestoreShift();
  if (trackTouch_)
    way_ = lostControlRealWay_;
  else
    OnJoystickStop();
}

void FreeJoystickUI::Light(const VehicleBase& vehicle) {
  const bool free = !vehicle.TrackBreak && !vehicle.VehicleLostControl;
  const bool movable = free && vehicle.CanMove(), rotatable = free && vehicle.CanRotate;
  joystickUp_.Active(way_.drive > 0 || !movable, !movable);
  joystickDown_.Active(way_.drive < 0 || !movable, !movable);
  joystickLeft_.Active(way_.turn < 0 || !rotatable, !rotatable);
  joystickRight_.Active(way_.turn > 0 || !rotatable, !rotatable);
  joystickStop_.Active(way_.drive == 0 || !movable, false);
  LightShift(movable);
}

// ---- releasing the controls

void FreeJoystickUI::OnJoystickStop() {
  trackTouch_ = false;
  if (!IsVehicleLostControl()) way_ = lostControlRealWay_ = {};
}

void FreeJoystickUI::OnApplicationFocus(bool Focus) {
  if (Focus) return;
  Joystick::Ins().JoystickTouchID = -1;
  if (IsVehicleLostControl()) return;
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->HalfSpeed = false;
  OnJoystickStop();
  ReleaseShift();
}

void FreeJoystickUI::OnShowArenaCanvas(bool Shown) {
  if (bActiveJoystick && Shown && IsGameReady()) OnApplicationFocus(false);
}

void FreeJoystickUI::InitCustomScreenPos() {
  UICommonUtil::PlaceCustom(joystickPad_, "C_Joystick_Free");
  UICommonUtil::PlaceCustom(mShiftLeft.UIObject, "C_J_ShiftLeft_Free");
  UICommonUtil::PlaceCustom(mShiftRight.UIObject, "C_J_ShiftRight_Free");
}
