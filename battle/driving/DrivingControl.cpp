/*
 * Turns held buttons and keys into orders for the player's vehicle, on behalf of the controls
 * derived from it. Buttons record their finger in Hands under an action; Slide later asks Hands
 * which side is held and passes it to the local player. Steer writes direction and strength to the
 * shared Joystick. The vehicle is looked up afresh when needed, not stored, so a change of vehicle
 * needs no notice here.
 */
#include "battle/driving/DrivingControl.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/BattleActions.h"
#include "battle/hud/Hands.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "ui/controls/CanvasEventListener.h"

using engine::Vec2;

DrivingControl::DrivingControl(Ref<engine::Node> UIObj)
    : mUIObj(UIObj),
      mShiftLeft(GameActor::GetGameObject(UIObj, "ShiftLeftButton")),
      mShiftRight(GameActor::GetGameObject(UIObj, "ShiftRightButton")),
      shiftButtonRoot_(GameActor::GetGameObject(UIObj, "ShiftButton")) {
  Joystick::ResetJoystick(true);
  Joystick::Ins().drives = Hands::Drives;
  BindButton(mShiftLeft, BattleAction::SlideLeft);
  BindButton(mShiftRight, BattleAction::SlideRight);
  const auto slide = [this] {  // at once, not only after the vehicle's next step
    if (const Ref<VehicleBase> vehicle = OwnVehicle()) Slide(*vehicle);
  };
  for (const BattleAction action : {BattleAction::SlideLeft, BattleAction::SlideRight})
    BattleActions::BindKeys(*this, action, slide, slide);
  UpdateShiftButtonState();
}

// The same reset runs on showing and on hiding, so a turn or half speed set through the other
// control doesn't carry over.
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
  // A pause of the guide counts as ready too, but without an arena the answer is false.
  return arena && (arena->IsGameReady() || DrivingGuide::Forbids(&DrivingGuide::IsGuidePause));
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

void DrivingControl::Steer(const VehicleBase& vehicle, Vec2 way, float strength) {
  const float length = Length(way);
  // Only the direction survives: {0, 0.5} for half throttle becomes {0, 1}, so half speed has to
  // travel separately, through HalfSpeed. A zero vector skips the division and stays zero.
  if (length > 0) way = way * (1 / length);
  // Mirrors left and right only: {0.6, 0.8} becomes {-0.6, 0.8}.
  if (vehicle.Confusion) way.x = -way.x;
  Joystick::Ins().JoystickPosition = way;
  Joystick::Ins().MoveSpeedFlagValue = strength;
}

// ---- buttons that are held

void DrivingControl::BindButton(const JoystickButton& button, BattleAction action) {
  const auto listener = CanvasEventListener::Get(button.UIObject);
  if (!listener) return;
  listener->onDown += {*this, [action](Ref<engine::Node>, int finger, Vec2) {
                         Hands::Touch(action, finger);
                         BeginMovement();
                       }};
}

void DrivingControl::BeginMovement() {
  if (const auto vehicle = VehicleLocalPlayer::GetVehicle()) vehicle->ClearCachedVehicleMovement();
}

// ---- sideways movement

void DrivingControl::UpdateShiftButtonState() {
  const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle();
  if (shiftButtonRoot_) shiftButtonRoot_->SetActive(vehicle && vehicle->IsHelicopter());
}

void DrivingControl::Slide(const VehicleBase& vehicle) {
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  if (!player || !Obeys(vehicle)) return;
  // For other vehicles and after a race the side is 0, and both calls below then pass false, which
  // ends a slide still in progress.
  const bool slides = vehicle.IsHelicopter() && !IsRaceCompleted();
  const int side = slides ? Hands::Side(BattleAction::SlideLeft, BattleAction::SlideRight) : 0;
  player->OnShiftLeft(side < 0);
  player->OnShiftRight(side > 0);
}

void DrivingControl::LightShift(bool movable) {
  // While `movable` is false, both arguments are true for either button, whatever is held.
  mShiftLeft.Active(Hands::Hold(BattleAction::SlideLeft) || !movable, !movable);
  mShiftRight.Active(Hands::Hold(BattleAction::SlideRight) || !movable, !movable);
}
