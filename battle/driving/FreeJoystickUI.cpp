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
      mJoystickPad(GameActor::GetGameObject(UIObj, "JoystickPad")),
      mJoystickBall(GameActor::GetComponet<engine::Widget>(UIObj, "JoystickBall")),
      mJoystickUp(GameActor::GetGameObject(UIObj, "PadUp")),
      mJoystickStop(GameActor::GetGameObject(UIObj, "PadStop")),
      mJoystickDown(GameActor::GetGameObject(UIObj, "PadDown")),
      mJoystickLeft(GameActor::GetGameObject(UIObj, "PadLeft")),
      mJoystickRight(GameActor::GetGameObject(UIObj, "PadRight")) {
  BindArrow(mJoystickUp, 1);
  BindArrow(mJoystickDown, -1);
  BindArrow(mJoystickLeft, 0);
  BindArrow(mJoystickRight, 0);
}

// ---- touch input

void FreeJoystickUI::BindArrow(JoystickButton& arrow, int drive) {
  const auto listener = CanvasEventListener::Get(arrow.UIObject);
  if (!listener) return;
  listener->onDown += {*this, [this, drive](Ref<engine::Node>, int finger, Vec2) { OnJoystickPress(drive, finger); }};
  listener->onUp += {*this, [this](Ref<engine::Node>, int, Vec2) { OnJoystickRelease(); }};
}

void FreeJoystickUI::OnJoystickPress(int drive, int finger) {
  Joystick::Ins().JoystickTouchID = finger;
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!vehicle || IsRaceCompleted()) return;
  mWay.turn = 0;
  if (drive != 0) mWay.drive = drive;
  if (mWay.drive == 0 && vehicle->HasRotateDirWheel) mWay.drive = 1;  // wheeled vehicles turn only while they drive
  bTrackTouch = true;
  mCachedDistance = 0;
}

void FreeJoystickUI::OnJoystickRelease() {
  Joystick::Ins().JoystickTouchID = -1;
  OnJoystickStop();
}

// While a finger moves the joystick ball, it remains the joystick's touch.
void FreeJoystickUI::TakeShiftFinger(int finger) {
  if (!bTrackTouch) DrivingControl::TakeShiftFinger(finger);
}

// ---- update in each frame

void FreeJoystickUI::UpdateJoystick(float DeltaTime) {
  UpdateShiftButtonState();
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!bActiveJoystick || !vehicle) return;
  if (HasBegun() && !vehicle->VehicleLostControl) RestoreShift();
  if (!IsGameReady()) return;
  if (IsRaceCompleted()) OnApplicationFocus(false);
  Way wanted = mWay;
  LeadBall(DeltaTime, vehicle->VehicleLostControl ? mLostControlRealWay : wanted);
  // When the direction changes, for example from forward to reverse, one frame without input lies between.
  const Way before = std::exchange(mWay, wanted);
  const Vec2 way{float(before.turn == wanted.turn ? wanted.turn : 0),
                 float(before.drive == wanted.drive ? wanted.drive : 0)};
  // A finger that stays on the joystick takes effect again as soon as the vehicle can drive, such as after its respawn.
  Steer(*vehicle, MustStop(*vehicle) ? Vec2() : way, mCachedDistance / MAX_RADIUS);
  Light(*vehicle);
  UpdateVehicleLostControl(vehicle->VehicleLostControl);
}

void FreeJoystickUI::LeadBall(float DeltaTime, Way& way) {
  if (!mJoystickBall || !mJoystickPad) return;
  const std::span<const engine::Touch> touches = engine::Module<engine::Input>().Touches();
  const auto touch = std::ranges::find(touches, Joystick::GetTouchID(), &engine::Touch::finger);
  if (bTrackTouch && touch == touches.end()) {  // the release event was lost
    OnJoystickStop();
    way = {};
  }
  if (!bTrackTouch) {
    mCachedDistance = 0;
    return mJoystickBall->Node().SetLocalPosition({});
  }
  const Vec2 finger = engine::FromScreen(*mJoystickPad, touch->position);
  mCachedDistance = Length(finger);
  const Vec2 ball = finger * (std::min(mCachedDistance, MAX_RADIUS) / std::max(mCachedDistance, 1e-3f));
  mJoystickBall->Node().SetLocalPosition({ball.x, ball.y, 0});
  mJoystickBall->color.a = engine::Lerp(mJoystickBall->color.a, 0.75f, DeltaTime * 10);
  way = WayTo(finger, way);
}

// Four sectors of 90 degrees. A moving vehicle turns only if the finger is far from the centre.
FreeJoystickUI::Way FreeJoystickUI::WayTo(Vec2 finger, Way before) {
  if (std::abs(finger.y) >= std::abs(finger.x)) return {0, finger.y >= 0 ? 1 : -1};
  const bool far = Length(finger) >= 0.6f * MAX_RADIUS;
  return {before.drive != 0 && !far ? 0 : finger.x > 0 ? 1 : -1, before.drive};
}

void FreeJoystickUI::UpdateVehicleLostControl(bool lost) {
  if (!std::exchange(mVehicleLostControlFlag, lost) || lost) return;
  RestoreShift();
  if (bTrackTouch)
    mWay = mLostControlRealWay;
  else
    OnJoystickStop();
}

void FreeJoystickUI::Light(const VehicleBase& vehicle) {
  const bool free = !vehicle.TrackBreak && !vehicle.VehicleLostControl;
  const bool movable = free && vehicle.CanMove(), rotatable = free && vehicle.CanRotate;
  mJoystickUp.Active(mWay.drive > 0 || !movable, !movable);
  mJoystickDown.Active(mWay.drive < 0 || !movable, !movable);
  mJoystickLeft.Active(mWay.turn < 0 || !rotatable, !rotatable);
  mJoystickRight.Active(mWay.turn > 0 || !rotatable, !rotatable);
  mJoystickStop.Active(mWay.drive == 0 || !movable, false);
  LightShift(movable);
}

// ---- releasing the controls

void FreeJoystickUI::OnJoystickStop() {
  bTrackTouch = false;
  if (!IsVehicleLostControl()) mWay = mLostControlRealWay = {};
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
  UICommonUtil::PlaceCustom(mJoystickPad, "C_Joystick_Free");
  UICommonUtil::PlaceCustom(mShiftLeft.UIObject, "C_J_ShiftLeft_Free");
  UICommonUtil::PlaceCustom(mShiftRight.UIObject, "C_J_ShiftRight_Free");
}
