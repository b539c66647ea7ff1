#include "battle/driving/ButtonJoystickUI.h"

#include "battle/hud/BattleActions.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "engine/input.h"
#include "engine/ui/touch.h"
#include "io/input/BattleCover.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/CustomPosition.h"

#include <algorithm>
#include <cmath>
#include <span>

using engine::Vec2;

namespace {

// Units (the screen is 750 high): the shortest swipe, and how far beside the active button a tap counts.
constexpr float kSwipe = 50, kBeside = 35;

constexpr float kKeyStep = 0.5f;  // s between two steps of the throttle while a key is held

constexpr float kDrive[] = {-1, 0, 0.5f, 1};  // by `Throttle`

float Units(const engine::Node& node, float pixels) {
  const Ref<engine::Canvas> canvas = engine::Canvas::Of(node);
  return canvas ? pixels / canvas->PixelsPerUnit() : pixels;
}

}  // namespace

ButtonJoystickUI::ButtonJoystickUI(Ref<engine::Node> UIObj)
    : DrivingControl(UIObj),
      JoystickUITran(GameActor::GetGameObject(UIObj, "Joystick")),
      JoystickUp(GameActor::GetGameObject(UIObj, "PadUp")),
      JoystickHalfUp(GameActor::GetGameObject(UIObj, "PadHUp")),
      JoystickStop(GameActor::GetGameObject(UIObj, "PadStop")),
      JoystickDown(GameActor::GetGameObject(UIObj, "PadDown")),
      JoystickLeft(GameActor::GetGameObject(UIObj, "PadLeft")),
      JoystickRight(GameActor::GetGameObject(UIObj, "PadRight")) {
  BindThrottle();
  BindTurn(Left, BattleAction::Left, &DrivingGuide::IsForbidKeyCodeA);
  BindTurn(Right, BattleAction::Right, &DrivingGuide::IsForbidKeyCodeD);
  DrivingGuide::Ins().OnStop = {*this, [this] { ClearButtonJoystickState(false); }};
}

void ButtonJoystickUI::ActiveJoystick(bool Active) {
  DrivingControl::ActiveJoystick(Active);
  Joystick::ResetJoystick(true);
  if (!Active) return OnJoystickStop();
  // Keys work while the controls are hidden, too. If one brings them back, it takes effect while it is held.
  joystickMState_ = Throttle::Stop;
  heldTime_ = kKeyStep;
  if (IsGameReady() && !IsVehicleLostControl()) ApplyHeldTurn();
}

// ---- throttle

// The touch area of the stop button covers the whole column of buttons.
void ButtonJoystickUI::BindThrottle() {
  if (const auto listener = CanvasEventListener::Get(JoystickStop.UIObject)) {
    const auto area = JoystickStop.UIObject->Get<engine::TouchArea>();
    const Vec2 size = area->Size();
    area->SetSize({size.x, size.y + JoystickUp.CacheLocalPos.y - JoystickDown.CacheLocalPos.y});
    UpdateSwitchPCControlMode();
    listener->onDown += {*this, [this](Ref<engine::Node>, int finger, Vec2 position) {
                           Joystick::Ins().JoystickTouchID = finger;
                           cachedStopPosition_ = position;
                         }};
    listener->onUp += {*this, [this](Ref<engine::Node>, int, Vec2 position) { OnStopPressUp(position); }};
  }
  const auto release = [] { Joystick::Ins().JoystickTouchID = -1; };
  BattleActions::BindKeys(
      *this, BattleAction::Forward, [this] { StepByKey(true, &DrivingGuide::IsForbidKeyCodeDownW); }, release);
  BattleActions::BindKeys(
      *this, BattleAction::Back, [this] { StepByKey(false, &DrivingGuide::IsForbidKeyCodeDownS); }, release);
}

void ButtonJoystickUI::UpdateJoystickMState(bool up) {
  const auto step = [&] {
    const int next = int(joystickMState_) + (up ? 1 : -1);
    joystickMState_ = Throttle(engine::Clamp(next, int(Throttle::Back), int(Throttle::Full)));
  };
  step();
  if (joystickMState_ == Throttle::Half && !GameSetting::AutoManualControlPc()) step();
  if (lrButtonPressState_[Left] || lrButtonPressState_[Right]) ApplyHeldTurn();  // now vehicles on wheels can turn
}

void ButtonJoystickUI::StepByKey(bool up, bool DrivingGuide::* forbidden) {
  Joystick::Ins().JoystickTouchID = -1;
  if (!IsGameReady() || IsRaceCompleted() || IsVehicleLostControl() || DrivingGuide::Forbids(forbidden)) return;
  if (up && StageSubsystem::IsGuideStage())
    joystickMState_ = Throttle::Half;
  else
    UpdateJoystickMState(up);
}

// A held key changes the throttle again every half second. If it is already held when the battle begins, it takes
// effect at once.
void ButtonJoystickUI::StepByHeldKey(float DeltaTime) {
  const auto& input = engine::Module<engine::Input>();
  const bool up = input.Held(BattleActions::Key(BattleAction::Forward)),
             down = input.Held(BattleActions::Key(BattleAction::Back));
  if (up == down || input.typing || BattleCover::StopsKeys()) {
    heldTime_ = 0;
  } else if (!IsGameReady()) {
    heldTime_ = kKeyStep;
  } else if ((heldTime_ += DeltaTime) > kKeyStep) {
    heldTime_ = 0;
    StepByKey(up, up ? &DrivingGuide::IsForbidKeyCodeDownW : &DrivingGuide::IsForbidKeyCodeDownS);
  }
}

void ButtonJoystickUI::OnStopPressUp(Vec2 position) {
  Joystick::Ins().JoystickTouchID = -1;
  if (!IsGameReady() || IsRaceCompleted() || IsVehicleLostControl()) return;
  const engine::Node& column = *JoystickStop.UIObject;
  Vec2 way = position - cachedStopPosition_;
  if (Units(column, Length(way)) <= kSwipe || way.y == 0) {
    if (!activeJoystickButton_) return;
    way = position - engine::ToScreen(*activeJoystickButton_->UIObject);
    if (Units(column, Length(way)) <= kBeside || way.y == 0) return;
  }
  const bool up = way.y > 0;
  if (!DrivingGuide::Forbids(up ? &DrivingGuide::IsForbidJoystickUp : &DrivingGuide::IsForbidJoystickDown))
    UpdateJoystickMState(up);
}

// ---- turning

void ButtonJoystickUI::BindTurn(Side side, BattleAction action, bool DrivingGuide::* forbidden) {
  const auto press = [this, side, forbidden](bool down) {
    return [=, this](Ref<engine::Node>, int finger, Vec2) {
      if (down ? DrivingGuide::Forbids(forbidden) : finger != turnFinger_) return;  // the newest finger turns it
      turnFinger_ = down ? finger : -1;
      if (!down) lrButtonPressState_ = {};  // the finger may have slid onto the other arrow
      OnJoystickLRPress(side, down, finger);
    };
  };
  if (const auto listener = CanvasEventListener::Get((side == Left ? JoystickLeft : JoystickRight).UIObject)) {
    listener->onDown += {*this, press(true)};
    listener->onUp += {*this, press(false)};
  }
  const auto byKey = [this, side, forbidden](bool down) {
    return [=, this] {
      if (!down || !DrivingGuide::Forbids(forbidden)) OnJoystickLRPress(side, down, -1);
      const auto [left, right] = lrButtonPressState_;
      if (!down && !left && !right) TurnByHeldKeys();  // the other key may have been held all the time
    };
  };
  BattleActions::BindKeys(*this, action, byKey(true), byKey(false));
}

void ButtonJoystickUI::OnJoystickLRPress(Side side, bool press, int finger) {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  if (vehicle && press) vehicle->ClearCachedVehicleMovement();
  Joystick::Ins().JoystickTouchID = press ? finger : -1;
  if (!vehicle || (press && IsRaceCompleted())) return;
  if (press) lrButtonPressState_ = {};
  lrButtonPressState_[side] = press;
  if (IsGameReady() && !vehicle->VehicleLostControl) ApplyHeldTurn();
}

// A finger that slides from one arrow onto the other turns the vehicle there.
void ButtonJoystickUI::FollowTurnFinger() {
  const std::span<const engine::Touch> touches = engine::Module<engine::Input>().Touches();
  const auto touch = std::ranges::find(touches, turnFinger_, &engine::Touch::finger);
  if (turnFinger_ < 0 || touch == touches.end()) return;
  const Ref<engine::TouchArea> area = engine::TouchAt(touch->position);
  if (!area) return;
  const auto slidesOnto = [&](Side side, const JoystickButton& button, bool DrivingGuide::* forbidden) {
    if (&area->Node() == button.UIObject.get() && !lrButtonPressState_[side] && !DrivingGuide::Forbids(forbidden))
      OnJoystickLRPress(side, true, turnFinger_);
  };
  slidesOnto(Left, JoystickLeft, &DrivingGuide::IsForbidKeyCodeA);
  slidesOnto(Right, JoystickRight, &DrivingGuide::IsForbidKeyCodeD);
}

void ButtonJoystickUI::ReleaseTurn() {
  turnFinger_ = -1;
  if (std::exchange(lrButtonPressState_, {}) != lrButtonPressState_) ApplyHeldTurn();
}

void ButtonJoystickUI::ApplyHeldTurn() {
  const auto [left, right] = lrButtonPressState_;
  joystickRState_ = Joystick::Ins().RotateState = left ? -1 : right ? 1 : 0;
  // Wheeled vehicles turn only while they drive.
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  if (vehicle && !vehicle->RotateLocal() && joystickMState_ == Throttle::Stop) joystickRState_ = 0;
}

// Keys that are still held when the vehicle can drive again, such as after its respawn, or when another one is
// released.
void ButtonJoystickUI::TurnByHeldKeys() {
  if (engine::Module<engine::Input>().typing || BattleCover::StopsKeys() || !IsGameReady() || IsRaceCompleted()) return;
  if (const auto [left, right] = lrButtonPressState_; !left && !right)
    lrButtonPressState_ = {HoldsKey(BattleAction::Left, &DrivingGuide::IsForbidKeyCodeA),
                           HoldsKey(BattleAction::Right, &DrivingGuide::IsForbidKeyCodeD)};
  ShiftByHeldKeys();
  if (IsVehicleLostControl()) return;
  ApplyHeldTurn();
  RestoreShift();
}

// The letter that was typed last may still be held for a moment.
void ButtonJoystickUI::TurnAfterChat(float DeltaTime) {
  const float before = std::exchange(heardTime_, engine::Module<engine::Input>().typing ? 0 : heardTime_ + DeltaTime);
  if (before <= kKeyStep && heardTime_ > kKeyStep) TurnByHeldKeys();
}

// ---- update in each frame

void ButtonJoystickUI::UpdateJoystick(float DeltaTime) {
  UpdateShiftButtonState();
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!bActiveJoystick || !vehicle) return;
  StepByHeldKey(DeltaTime);
  TurnAfterChat(DeltaTime);
  FollowTurnFinger();
  if (IsRaceCompleted()) ClearButtonJoystickState(false);
  const bool stops = MustStop(*vehicle);
  if (stops) OnJoystickStop();
  if (std::exchange(stopped_, stops) && !stops) TurnByHeldKeys();
  if (HasBegun()) {
    TurnByHeldKeys();                // also those that were pressed before the display was there
    vehicleLostControlFlag_ = true;  // as if the vehicle responded again
  }
  UpdateVehicleLostControl(vehicle->VehicleLostControl);
  Light(*vehicle);
  vehicle->HalfSpeed = JoystickHalfUp.IsActived();
  Steer(*vehicle, {float(joystickRState_), kDrive[int(joystickMState_)]}, 1);
}

// Buttons that are still held take effect as soon as the vehicle responds again.
void ButtonJoystickUI::UpdateVehicleLostControl(bool lost) {
  if (!std::exchange(vehicleLostControlFlag_, lost) || lost) return;
  ApplyHeldTurn();
  RestoreShift();
}

void ButtonJoystickUI::Light(const VehicleBase& vehicle) {
  const bool free = !vehicle.TrackBreak && !vehicle.VehicleLostControl;
  const bool movable = free && vehicle.CanMove();
  const bool rotatable = free && vehicle.CanRotate && (movable || !vehicle.IsHelicopter());
  const auto step = [&](JoystickButton& button, Throttle at) {
    if (button.Active(joystickMState_ == at, !movable)) activeJoystickButton_ = &button;
  };
  step(JoystickUp, Throttle::Full);
  step(JoystickHalfUp, Throttle::Half);
  step(JoystickStop, Throttle::Stop);
  step(JoystickDown, Throttle::Back);
  JoystickLeft.Active(joystickRState_ < 0 || !rotatable, !rotatable);
  JoystickRight.Active(joystickRState_ > 0 || !rotatable, !rotatable);
  LightShift(movable);
}

// ---- releasing the controls

void ButtonJoystickUI::OnJoystickStop() {
  joystickMState_ = Throttle::Stop;
  joystickRState_ = 0;
  lrButtonPressState_ = {};
}

void ButtonJoystickUI::ClearButtonJoystickState(bool KeepState) {
  Joystick::Ins().JoystickTouchID = -1;
  if (KeepState || IsVehicleLostControl()) return;
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->HalfSpeed = false;
  OnJoystickStop();
  ReleaseShift();
  Joystick::Ins().RotateState = 0;
}

void ButtonJoystickUI::OnApplicationFocus(bool Focus) {
  if (!Focus) ClearButtonJoystickState(StageSubsystem::IsGuideStage());
}

void ButtonJoystickUI::OnShowArenaCanvas(bool Shown) {
  if (!Shown) return Joystick::ResetJoystick(false);
  ReleaseShift();  // of fingers, whose release wasn't heard
  TurnByHeldKeys();
}

// ---- layout

void ButtonJoystickUI::InitCustomScreenPos() {
  UICommonUtil::PlaceCustom(GameActor::GetGameObject(mUIObj, "JoystickPad"), "C_Joystick");
  UICommonUtil::PlaceCustom(mShiftLeft.UIObject, "C_J_ShiftLeft");
  UICommonUtil::PlaceCustom(mShiftRight.UIObject, "C_J_ShiftRight");
  UpdateSwitchPCControlMode();
}

// Without the half step, the stop button is in the middle of the column.
void ButtonJoystickUI::UpdateSwitchPCControlMode() {
  const bool half = GameSetting::AutoManualControlPc();
  const engine::Vec3 middle = (JoystickUp.CacheLocalPos + JoystickDown.CacheLocalPos) * 0.5f;
  const engine::Vec3 stop = half ? JoystickStop.CacheLocalPos : middle;
  JoystickHalfUp.EnableButton(half);
  JoystickStop.SetLocalPos(stop);
  if (const auto area = JoystickStop.UIObject ? JoystickStop.UIObject->Get<engine::TouchArea>() : nullptr)
    area->SetCenter({0, middle.y - stop.y});
}
