/*
 * Turns the place of one finger on a round pad into a direction and a strength for the player's
 * vehicle. A press on an arrow claims the finger for BattleAction::Drive; from then on
 * UpdateJoystick looks it up again in each frame, moves the ball, and gets a new Way from the
 * sector in which the finger lies. wanted_ holds that wish and feeds the lights, while way_
 * follows it only as long as the vehicle obeys and is what Steer receives.
 */
#include "battle/driving/FreeJoystickUI.h"

#include "battle/hud/BattleActions.h"
#include "battle/hud/Hands.h"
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
  // Left and right both pass 0, so a press there keeps the current drive. The side itself comes
  // from the finger's position, when LeadBall next calls WayTo.
  BindArrow(joystickUp_, 1);
  BindArrow(joystickDown_, -1);
  BindArrow(joystickLeft_, 0);
  BindArrow(joystickRight_, 0);
}

// ---- touch input

void FreeJoystickUI::BindArrow(const JoystickButton& arrow, int drive) {
  const auto listener = CanvasEventListener::Get(arrow.UIObject);
  if (!listener) return;
  listener->onDown += {*this, [this, drive](Ref<engine::Node>, int finger, Vec2) { OnJoystickPress(drive, finger); }};
}

void FreeJoystickUI::OnJoystickPress(int drive, int finger) {
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!vehicle || Finger()) return;  // it follows the finger that it has
  Hands::Touch(BattleAction::Drive, finger);
  wanted_.turn = 0;
  if (drive != 0) wanted_.drive = drive;
  if (wanted_.drive == 0 && !vehicle->RotateLocal()) wanted_.drive = 1;  // wheeled vehicles turn only while they drive
}

const engine::Touch* FreeJoystickUI::Finger() const {
  return IsRaceCompleted() ? nullptr : Hands::FingerOn(BattleAction::Drive);
}

// ---- update in each frame

void FreeJoystickUI::UpdateJoystick(float DeltaTime) {
  UpdateShiftButtonState();
  const Ref<VehicleBase> vehicle = OwnVehicle();
  if (!bActiveJoystick || !vehicle || !IsGameReady()) return;
  // Runs before the copy below, so after the race both the old and the new wish are empty and way_
  // falls to zero at once.
  if (IsRaceCompleted()) OnApplicationFocus(false);
  const Way before = wanted_;
  LeadBall(DeltaTime);
  // When the direction changes, for example from forward to reverse, one frame without input lies between.
  if (Obeys(*vehicle))
    way_ = {before.turn == wanted_.turn ? wanted_.turn : 0, before.drive == wanted_.drive ? wanted_.drive : 0};
  // A finger 50 units from the centre gives a strength of 0.5. Only the ball is held at the
  // radius, not this distance: 150 units give 1.5.
  Steer(*vehicle, MustStop(*vehicle) ? Vec2() : Vec2{float(way_.turn), float(way_.drive)},
        cachedDistance_ / MAX_RADIUS);
  Slide(*vehicle);
  Light(*vehicle);
}

void FreeJoystickUI::LeadBall(float DeltaTime) {
  if (!joystickBall_ || !joystickPad_) return;
  const engine::Touch* const touch = Finger();
  if (!touch) {
    cachedDistance_ = 0;
    wanted_ = {};
    return joystickBall_->Node().SetLocalPosition({});
  }
  const Vec2 finger = engine::FromScreen(*joystickPad_, touch->position);
  cachedDistance_ = Length(finger);
  // Shortens the vector to the radius and keeps its direction: (120, 160) is 200 long, so it is
  // halved to (60, 80). The lower limit of the divisor prevents 0 / 0 on the exact centre.
  const Vec2 ball = finger * (std::min(cachedDistance_, MAX_RADIUS) / std::max(cachedDistance_, 1e-3f));
  joystickBall_->Node().SetLocalPosition({ball.x, ball.y, 0});
  joystickBall_->color.a = engine::Lerp(joystickBall_->color.a, 0.75f, DeltaTime * 10);
  wanted_ = WayTo(finger, wanted_);
}

// Four sectors of 90 degrees. A moving vehicle turns only if the finger is far from the centre.
FreeJoystickUI::Way FreeJoystickUI::WayTo(Vec2 finger, Way before) {
  if (std::abs(finger.y) >= std::abs(finger.x)) return {0, finger.y >= 0 ? 1 : -1};
  const bool far = Length(finger) >= 0.6f * MAX_RADIUS;
  // The old drive is carried along, so a finger that slides from the top to the side goes on
  // driving. With drive 1, (-40, 10) gives {0, 1}, since 40 is less than 60, and (-70, 10) gives
  // {-1, 1}. From a standstill both give {-1, 0}.
  return {before.drive != 0 && !far ? 0 : finger.x > 0 ? 1 : -1, before.drive};
}

void FreeJoystickUI::Light(const VehicleBase& vehicle) {
  const bool free = !vehicle.TrackBreak && !vehicle.VehicleLostControl;
  const bool movable = free && vehicle.CanMove(), rotatable = free && vehicle.CanRotate;
  // A blocked direction is lit whatever the finger does, because the red of a broken button is on
  // the icon, which is visible only while lit.
  joystickUp_.Active(wanted_.drive > 0 || !movable, !movable);
  joystickDown_.Active(wanted_.drive < 0 || !movable, !movable);
  joystickLeft_.Active(wanted_.turn < 0 || !rotatable, !rotatable);
  joystickRight_.Active(wanted_.turn > 0 || !rotatable, !rotatable);
  joystickStop_.Active(wanted_.drive == 0 || !movable, false);
  LightShift(movable);
}

// ---- releasing the controls

void FreeJoystickUI::OnJoystickStop() { wanted_ = {}; }

void FreeJoystickUI::OnApplicationFocus(bool Focus) {
  if (Focus || IsVehicleLostControl()) return;
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->HalfSpeed = false;
  // Clears just the wish. A finger that still rests on the pad sets it again in the next update.
  OnJoystickStop();
}

// ArenaCustomFuncPosUI saves the places under these same keys, so both lists must change together.
void FreeJoystickUI::InitCustomScreenPos() {
  UICommonUtil::PlaceCustom(joystickPad_, "C_Joystick_Free");
  UICommonUtil::PlaceCustom(mShiftLeft.UIObject, "C_J_ShiftLeft_Free");
  UICommonUtil::PlaceCustom(mShiftRight.UIObject, "C_J_ShiftRight_Free");
}
