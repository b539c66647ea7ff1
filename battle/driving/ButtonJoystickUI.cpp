#include "battle/driving/ButtonJoystickUI.h"

#include "battle/hud/BattleActions.h"
#include "battle/hud/Hands.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "engine/input.h"
#include "engine/ui/touch.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/CustomPosition.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;

namespace {

using enum BattleAction;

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
  for (const auto& [button, action] : {std::pair{&JoystickLeft, Left}, {&JoystickRight, Right}}) {
    BindButton(*button, action);
    BattleActions::BindKeys(*this, action, BeginMovement);
  }
  DrivingGuide::Ins().OnStop = {*this, [this] { ClearButtonJoystickState(false); }};
}

void ButtonJoystickUI::ActiveJoystick(bool Active) {
  DrivingControl::ActiveJoystick(Active);
  Joystick::ResetJoystick(true);
  OnJoystickStop();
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
                           Hands::Touch(Drive, finger);
                           cachedStopPosition_ = position;
                         }};
    listener->onUp += {*this, [this](Ref<engine::Node>, int, Vec2 position) { OnStopPressUp(position); }};
  }
}

void ButtonJoystickUI::UpdateJoystickMState(bool up) {
  const auto step = [&] {
    const int next = int(joystickMState_) + (up ? 1 : -1);
    joystickMState_ = Throttle(engine::Clamp(next, int(Throttle::Back), int(Throttle::Full)));
  };
  step();
  if (joystickMState_ == Throttle::Half && !GameSetting::AutoManualControlPc()) step();
}

// A key changes the throttle when it is pressed, and again every half second while it is held. If the vehicle doesn't
// obey yet, such as during the countdown, a held key takes effect as soon as it does.
void ButtonJoystickUI::StepByKeys(float DeltaTime) {
  const std::uint32_t up = Hands::KeyOn(Forward), down = Hands::KeyOn(Back), newest = std::max(up, down);
  if (newest == 0) heldTime_ = kKeyStep;  // a screen may cover a held key, which acts at once after that
  if (newest == 0 || !IsGameReady() || IsRaceCompleted() || IsVehicleLostControl()) return;
  const std::uint32_t before = std::exchange(stepped_, newest);
  heldTime_ = newest > before ? DeltaTime : heldTime_ + DeltaTime;
  const bool again = heldTime_ > kKeyStep;
  if (again) heldTime_ = 0;
  if (up > before || (again && up > down)) RaiseByKey();
  if (down > before || (again && down > up)) UpdateJoystickMState(false);
}

void ButtonJoystickUI::RaiseByKey() {
  if (StageSubsystem::IsGuideStage())
    joystickMState_ = Throttle::Half;
  else
    UpdateJoystickMState(true);
}

void ButtonJoystickUI::OnStopPressUp(Vec2 position) {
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

// A finger that slides from one arrow onto the other turns the vehicle there.
void ButtonJoystickUI::FollowTurnFinger() {
  const engine::Touch *const left = Hands::FingerOn(Left), *const right = Hands::FingerOn(Right),
                             *const finger = left && (!right || left->press > right->press) ? left : right;
  const Ref<engine::TouchArea> area = finger ? engine::TouchAt(finger->position) : nullptr;
  if (!area) return;
  for (const auto& [button, action] : {std::pair{&JoystickLeft, Left}, {&JoystickRight, Right}})
    if (&area->Node() == button->UIObject.get()) Hands::Touch(action, finger->finger);
}

void ButtonJoystickUI::Turn(const VehicleBase& vehicle) {
  if (!Obeys(vehicle)) return;
  const int side = MustStop(vehicle) || IsRaceCompleted() ? 0 : Hands::Side(Left, Right);
  Joystick::Ins().RotateState = side;
  const bool turns = vehicle.RotateLocal() || joystickMState_ != Throttle::Stop;  // with wheels only while it drives
  joystickRState_ = turns ? side : 0;
}

// ---- update in each frame

void ButtonJoystickUI::UpdateJoystick(float DeltaTime) {
  UpdateShiftButtonState();
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!bActiveJoystick || !vehicle) return;
  StepByKeys(DeltaTime);
  if (IsRaceCompleted()) ClearButtonJoystickState(false);
  if (MustStop(*vehicle)) {
    OnJoystickStop();
    heldTime_ = kKeyStep;  // a held key drives on as soon as it can, such as after the respawn
  }
  FollowTurnFinger();
  Turn(*vehicle);
  Slide(*vehicle);
  Light(*vehicle);
  vehicle->HalfSpeed = JoystickHalfUp.IsActived();
  Steer(*vehicle, {float(joystickRState_), kDrive[int(joystickMState_)]}, 1);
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
}

void ButtonJoystickUI::ClearButtonJoystickState(bool KeepState) {
  if (KeepState || IsVehicleLostControl()) return;
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->HalfSpeed = false;
  OnJoystickStop();
  Joystick::Ins().RotateState = 0;
}

void ButtonJoystickUI::OnApplicationFocus(bool Focus) {
  if (!Focus) ClearButtonJoystickState(StageSubsystem::IsGuideStage());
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
