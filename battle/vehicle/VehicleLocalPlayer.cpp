#include "battle/vehicle/VehicleLocalPlayer.h"

#include "battle/sound/SoundManager.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"
#include "engine/math/trig.h"
#include "io/input/CameraInput.h"
#include "io/input/Joystick.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "scene/camera/WatchCameraFallow.h"
#include "scene/effects/CameraEffectManager.h"
#include "scene/scenery/CornfieldActive.h"

#include <utility>

namespace {
struct Current : RunDatas<Current> {
  VehicleLocalPlayer* player = nullptr;
};
}  // namespace

VehicleLocalPlayer* VehicleLocalPlayer::LocalPlayer() { return Current::Ins().player; }
Ref<VehicleBase> VehicleLocalPlayer::GetVehicle() { return LocalPlayer() ? LocalPlayer()->vehicle_ : nullptr; }
float VehicleLocalPlayer::DirectionOf(engine::Vec3 place, std::optional<engine::Vec3> from) {
  const Ref<VehicleBase> own = GetVehicle();
  if (!own) return 0;
  const engine::Vec3 way = place - from.value_or(own->GetPosition());
  const float heading = trig::Atan2(way.x, way.z) * trig::kDegrees;
  return GameUtil::Signed180(GameUtil::Angle0To360(heading - own->GetCameraFollowAngle()));
}

void VehicleLocalPlayer::InitLocalPlayer(Ref<VehicleBase> Vehicle, bool, TFunctionCallback<bool> WatchViewChange) {
  Current::Ins().player = this;
  GameManager::UpdateGameTargetFps(StageType_Arena);  // also in the tutorial, which is another stage
  if (Vehicle && Vehicle->IsLookBattleMode)
    camFollow_ = std::make_unique<WatchCameraFallow>(std::move(WatchViewChange));
  else
    camFollow_ = std::make_unique<CameraFallow>();
  SwitchCameraTarget(Vehicle);
  AddFloatingParticles();
}

// Moves the map's floating particles with the camera. Their layer is that of the player's vehicle, which the scope view
// hides: close particles would fill it.
void VehicleLocalPlayer::AddFloatingParticles() {
  const Ref<engine::Node> particles = EnvorimentSetter::GetLevelParticle();
  const auto camera = GameActor::GetCachedCamera();
  if (!particles || !camera) return;
  floating_ = engine::Clone(*particles, &camera->Node());
  GameUtil::SetLayer(floating_, GameActor::LAYER_ACTOR_LOCAL);
  floating_->SetActive(true);
}

VehicleLocalPlayer::~VehicleLocalPlayer() { DestoryLocalPlayer(); }
void VehicleLocalPlayer::DestoryLocalPlayer() {
  vehicle_ = {};
  camFollow_.reset();
  engine::DestroyNow(floating_);
  if (Current::Ins().player == this) Current::Ins().player = nullptr;
}

void VehicleLocalPlayer::SwitchCameraTarget(Ref<VehicleBase> Vehicle) {
  if (camFollow_) camFollow_->ResetFreeView();
  Follow(Vehicle);
}

void VehicleLocalPlayer::Follow(const Ref<VehicleBase>& Vehicle) {
  if (!Vehicle || Vehicle == vehicle_ || !camFollow_) return;
  // Who begins to watch others looks where they aim. From above, the picture doesn't turn with each of them.
  if (!Vehicle->IsLocalVehicle()) {
    const bool above = CameraView::Ins().bTopViewWatch && vehicle_;
    Vehicle->SetCameraFollowAngle(above ? vehicle_->GetCameraFollowAngle() : Vehicle->GetFireAngle());
  }
  vehicle_ = Vehicle;
  camFollow_->Setup(Vehicle);
  GameSetting::UpdateGameSetting(Vehicle->IsHelicopter());
  CornfieldBurnActive::ShowAll(!Vehicle->IsHelicopter());
}

void VehicleLocalPlayer::PreUpdateLocalPlayer(float DeltaTime) {
  if (!vehicle_ || !vehicle_->IsLocalVehicle()) return;  // spectators steer nothing
  vehicle_->mCachedRotateOp = ERotateDirection(Joystick::GetCachedRotateOp());
  vehicle_->mMoveSpeedFlag = EMoveSpeedFlag(Joystick::GetMoveSpeedFlag());
  vehicle_->UpdateVehicleMovement(DeltaTime, vehicle_->GetVehicleMoveAxis(Joystick::GetPosition()),
                                  shiftLeft_    ? ShiftDir_Left
                                  : shiftRight_ ? ShiftDir_Right
                                                : ShiftDir_None);
}

// The picture is grey while it shows the destroyed vehicle, but not once the camera has turned to a base, a mission's
// target or a podium at the end of a battle. The vehicle's destruction and its respawn end the scope view.
void VehicleLocalPlayer::PostUpdateLocalPlayer(float DeltaTime) {
  if (!vehicle_) return;
  forwardArrows_.Update(*vehicle_, DeltaTime);
  const bool alive = !vehicle_->IsDie(), shown = vehicle_->IsCameraFocused() && CameraView::Ins().EnabledUpdateCamera;
  if (alive || !shown)
    CameraEffectManager::DisableCameraGray();
  else
    CameraEffectManager::EnableCameraGray();
  if (std::exchange(vehicleAliveFlag_, alive) != alive && CameraView::Ins().CameraKickoff()) DoCameraKickoff(true);
}

void VehicleLocalPlayer::PreLateUpdateLocalPlayer(float) {
  constexpr float kShake = 0.05f;
  if (!vehicle_) return;
  const bool dead = vehicle_->IsDie();
  if (std::exchange(vehicleDie_, dead) != dead && dead && vehicle_->IsCameraFocused())
    CameraFallow::EnableShakeEffect(kShake, 0);
}

void VehicleLocalPlayer::DoCameraKickoff(bool LerpUpdate) {
  if (!vehicle_) return;
  if (vehicle_->GetVehicleType() == EVehicleType::Vehicle_Artillery) return DoCameraTopview();
  camFollow_->KickOffCamera(!CameraView::Ins().bKickoffCamera, LerpUpdate);
  camFollow_->ClearScrollCameraKickoff();
  CameraInput::Ins().EndZoom();
  SoundManager::PlayFlat("kaijing");
}

// Only the scope zooms. Without one, as for spectators, the camera would enter the vehicle.
void VehicleLocalPlayer::DoScrollCameraKickoff() {
  if (!vehicle_ || !vehicle_->IsCameraFocused() || vehicle_->GetVehicleType() == EVehicleType::Vehicle_Artillery)
    return;
  camFollow_->UpdateCameraZoomFactor(vehicle_->GetCachedCamAixsDelta().z);
  const bool scope = camFollow_->IsCameraZoomTriggerCameraKickoff();
  if (scope == CameraView::Ins().CameraKickoff()) return;
  camFollow_->KickOffCamera(scope, true);
  if (vehicle_->IsLocalVehicle()) SoundManager::PlayFlat("kaijing");
}

void VehicleLocalPlayer::DoCameraTopview() {
  camFollow_->TopViewCamera(!CameraView::Ins().bTopview, false);
  GameActor::UpdateCameraDepthFlag(GameSetting::Quality());
}
