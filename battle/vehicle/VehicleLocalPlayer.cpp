#include "battle/vehicle/VehicleLocalPlayer.h"

#include "battle/sound/SoundManager.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"
#include "io/input/Joystick.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "scene/camera/WatchCameraFallow.h"
#include "scene/effects/CameraEffectManager.h"
#include "scene/scenery/CornfieldActive.h"

#include <cmath>
#include <utility>

namespace {
struct Current : RunDatas<Current> {
  VehicleLocalPlayer* player = nullptr;
};
}  // namespace

VehicleLocalPlayer* VehicleLocalPlayer::LocalPlayer() { return Current::Ins().player; }
Ref<VehicleBase> VehicleLocalPlayer::GetVehicle() { return LocalPlayer() ? LocalPlayer()->mVehicle : nullptr; }
float VehicleLocalPlayer::DirectionOf(engine::Vec3 place, std::optional<engine::Vec3> from) {
  const Ref<VehicleBase> own = GetVehicle();
  if (!own) return 0;
  const engine::Vec3 way = place - from.value_or(own->GetPosition());
  const float heading = std::atan2(way.x, way.z) * 180 / 3.14159265f;
  return GameUtil::Signed180(GameUtil::Angle0To360(heading - own->GetCameraFollowAngle()));
}

void VehicleLocalPlayer::InitLocalPlayer(Ref<VehicleBase> Vehicle, bool, TFunctionCallback<bool> WatchViewChange) {
  Current::Ins().player = this;
  GameManager::UpdateGameTargetFps(StageType_Arena);  // also in the tutorial, which is another stage
  if (Vehicle && Vehicle->IsLookBattleMode)
    mCamFollow = std::make_unique<WatchCameraFallow>(std::move(WatchViewChange));
  else
    mCamFollow = std::make_unique<CameraFallow>();
  SwitchCameraTarget(Vehicle);
  AddFloatingParticles();
}

// Moves the map's floating particles with the camera. Their layer is that of the player's vehicle, which the scope view
// hides: close particles would fill it.
void VehicleLocalPlayer::AddFloatingParticles() {
  const Ref<engine::Node> particles = EnvorimentSetter::GetLevelParticle();
  const auto camera = GameActor::GetCachedCamera();
  if (!particles || !camera) return;
  mFloating = engine::Clone(*particles, &camera->Node());
  GameUtil::SetLayer(mFloating, GameActor::LAYER_ACTOR_LOCAL);
  mFloating->SetActive(true);
}

VehicleLocalPlayer::~VehicleLocalPlayer() { DestoryLocalPlayer(); }
void VehicleLocalPlayer::DestoryLocalPlayer() {
  mVehicle = {};
  mCamFollow.reset();
  engine::DestroyNow(mFloating);
  if (Current::Ins().player == this) Current::Ins().player = nullptr;
}

void VehicleLocalPlayer::SwitchCameraTarget(Ref<VehicleBase> Vehicle) {
  if (mCamFollow) mCamFollow->ResetFreeView();
  Follow(Vehicle);
}

void VehicleLocalPlayer::Follow(const Ref<VehicleBase>& Vehicle) {
  if (!Vehicle || Vehicle == mVehicle || !mCamFollow) return;
  // Who begins to watch others looks where they aim. From above, the picture doesn't turn with each of them.
  if (!Vehicle->IsLocalVehicle()) {
    const bool above = CameraView::Ins().bTopViewWatch && mVehicle;
    Vehicle->SetCameraFollowAngle(above ? mVehicle->GetCameraFollowAngle() : Vehicle->GetFireAngle());
  }
  mVehicle = Vehicle;
  mCamFollow->Setup(Vehicle);
  GameSetting::UpdateGameSetting(Vehicle->IsHelicopter());
  CornfieldBurnActive::ShowAll(!Vehicle->IsHelicopter());
}

void VehicleLocalPlayer::PreUpdateLocalPlayer(float DeltaTime) {
  if (!mVehicle || !mVehicle->IsLocalVehicle()) return;  // spectators steer nothing
  mVehicle->mCachedRotateOp = ERotateDirection(Joystick::GetCachedRotateOp());
  mVehicle->mMoveSpeedFlag = EMoveSpeedFlag(Joystick::GetMoveSpeedFlag());
  mVehicle->UpdateVehicleMovement(DeltaTime, mVehicle->GetVehicleMoveAxis(Joystick::GetPosition()),
                                  bShiftLeft    ? ShiftDir_Left
                                  : bShiftRight ? ShiftDir_Right
                                                : ShiftDir_None);
}

// The picture is grey while it shows the destroyed vehicle, but not once the camera has turned to a base, a mission's
// target or a podium at the end of a battle. The vehicle's destruction and its respawn end the scope view.
void VehicleLocalPlayer::PostUpdateLocalPlayer(float DeltaTime) {
  if (!mVehicle) return;
  mForwardArrows.Update(*mVehicle, DeltaTime);
  const bool alive = !mVehicle->IsDie(), shown = mVehicle->IsCameraFocused() && CameraView::Ins().EnabledUpdateCamera;
  if (alive || !shown)
    CameraEffectManager::DisableCameraGray();
  else
    CameraEffectManager::EnableCameraGray();
  if (std::exchange(mVehicleAliveFlag, alive) != alive && CameraView::Ins().CameraKickoff()) DoCameraKickoff(true);
}

void VehicleLocalPlayer::PreLateUpdateLocalPlayer(float) {
  constexpr float kShake = 0.05f;
  if (!mVehicle) return;
  const bool dead = mVehicle->IsDie();
  if (std::exchange(bVehicleDie, dead) != dead && dead && mVehicle->IsCameraFocused())
    CameraFallow::EnableShakeEffect(kShake, 0);
}

void VehicleLocalPlayer::DoCameraKickoff(bool LerpUpdate) {
  if (!mVehicle) return;
  if (mVehicle->GetVehicleType() == EVehicleType::Vehicle_Artillery) return DoCameraTopview();
  mCamFollow->KickOffCamera(!CameraView::Ins().bKickoffCamera, LerpUpdate);
  mCamFollow->ClearScrollCameraKickoff();
  SoundManager::PlayFlat("kaijing");
}

// Only the scope zooms. Without one, as for spectators, the camera would enter the vehicle.
void VehicleLocalPlayer::DoScrollCameraKickoff() {
  if (!mVehicle || !mVehicle->IsCameraFocused() || mVehicle->GetVehicleType() == EVehicleType::Vehicle_Artillery)
    return;
  mCamFollow->UpdateCameraZoomFactor(mVehicle->GetCachedCamAixsDelta().z);
  const bool scope = mCamFollow->IsCameraZoomTriggerCameraKickoff();
  if (scope == CameraView::Ins().CameraKickoff()) return;
  mCamFollow->KickOffCamera(scope, true);
  if (mVehicle->IsLocalVehicle()) SoundManager::PlayFlat("kaijing");
}

void VehicleLocalPlayer::DoCameraTopview() {
  mCamFollow->TopViewCamera(!CameraView::Ins().bTopview, false);
  GameActor::UpdateCameraDepthFlag(GameSetting::Quality());
}
