#include "battle/vehicle/VehicleLocalPlayer.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "io/driving/Joystick.h"
#include "scene/camera/WatchCameraFallow.h"

#include <cmath>

namespace {
struct Current : RunDatas<Current> {
  VehicleLocalPlayer* player = nullptr;
};
}  // namespace

VehicleLocalPlayer* VehicleLocalPlayer::LocalPlayer() { return Current::Ins().player; }
Ref<VehicleBase> VehicleLocalPlayer::GetVehicle() { return LocalPlayer() ? LocalPlayer()->mVehicle : nullptr; }

void VehicleLocalPlayer::InitLocalPlayer(Ref<VehicleBase> Vehicle, bool, TFunctionCallback<bool>) {
  Current::Ins().player = this;
  if (Vehicle->IsLookBattleMode) mCamFollow = std::make_unique<WatchCameraFallow>();
  else mCamFollow = std::make_unique<CameraFallow>();
  SwitchCameraTarget(Vehicle);
}

VehicleLocalPlayer::~VehicleLocalPlayer() { DestoryLocalPlayer(); }
void VehicleLocalPlayer::DestoryLocalPlayer() {
  mVehicle = {};
  mCamFollow.reset();
  if (Current::Ins().player == this) Current::Ins().player = nullptr;
}

void VehicleLocalPlayer::SwitchCameraTarget(Ref<VehicleBase> Vehicle) {
  if (!Vehicle || Vehicle == mVehicle) return;
  mVehicle = Vehicle;
  mCamFollow->Setup(Vehicle);
  GameSetting::UpdateGameSetting(Vehicle->IsHelicopter());
  GameSetting::ShowTerrainGrass(!Vehicle->IsHelicopter());
}

void VehicleLocalPlayer::PreUpdateLocalPlayer(float DeltaTime) {
  if (!mVehicle) return;
  engine::Vec2 stick = Joystick::GetPosition();
  if (mVehicle->HasRotateDirWheel && std::abs(stick.y) <= 0.0001f) stick = {};
  mVehicle->mCachedRotateOp = ERotateDirection(Joystick::GetCachedRotateOp());
  mVehicle->mMoveSpeedFlag = EMoveSpeedFlag(Joystick::GetMoveSpeedFlag());
  mVehicle->UpdateVehicleMovement(DeltaTime, stick,
                                  bShiftLeft    ? ShiftDir_Left
                                  : bShiftRight ? ShiftDir_Right
                                                : ShiftDir_None);
}

void VehicleLocalPlayer::PostUpdateLocalPlayer(float) {}
