#include "battle/vehicle/VehicleSight.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

using enum ActPropDef;

VehicleBase& VehicleSight::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleSight::Self() const { return static_cast<const VehicleBase&>(*this); }

float VehicleSight::GetVehicleViewDistance(const VehicleBase& Target) const {
  if (Self().RadarDamage) return 0.0001f;
  return Self().Data()[Target.IsHelicopter() ? ViewAirDistance : ViewDistance];
}
float VehicleSight::GetVehicleDetectDistance(const VehicleBase& Target) const {
  return Self().Data()[Target.IsHelicopter() ? DetectAirDistance : DetectDistance];
}
float VehicleSight::GetVehicleViewHideDistance(const VehicleBase& Observer) const {
  const float hidden = Self().Data()[Observer.IsHelicopter() ? ViewAirHideDistance : ViewHideDistance] -
                       Observer.Data()[Self().IsHelicopter() ? ViewAirHidePierceDistance : ViewHidePierceDistance];
  return hidden > 0 ? hidden : 0.00001f;
}

bool VehicleSight::IsInVehicleViewDistance(const VehicleBase& Searcher, const VehicleBase& Target) {
  return Target.DetectionBulletLight || Target.UAVLight ||
         GameUtil::DistanceWithoutY(Searcher.GetPosition(), Target.GetPosition()) <
             Searcher.GetVehicleViewDistance(Target) - Target.GetVehicleViewHideDistance(Searcher);
}

namespace {

// Whether a wreck in front of the camera would cover the vehicle that it follows.
bool BlocksCamera(const VehicleBase& wreck) {
  constexpr float kNear = 3.5f;  // m from the first half of the line of sight
  const CameraView& view = CameraView::Ins();
  if (view.bTopview || view.bTopViewWatch) return false;
  const engine::Vec3 way = (view.CameraTargetPosition - view.CameraPosition) * 0.5f,
                     at = wreck.GetPosition() - view.CameraPosition;
  const float along = engine::Clamp01(Dot(at, way) / std::max(LengthSquared(way), 0.01f));
  return GameUtil::DistanceWithoutY(at, way * along) < kNear;
}

// Whether the camera is inside this vehicle or so near that its hull would fill the picture, which happens in crowds.
// CameraView only knows the camera of battles.
bool HoldsCamera(const VehicleBase& vehicle) {
  if (!vehicle.ArenaVehicle()) return false;
  constexpr float kNear = 2, kHeight = 5;  // m; the height is above its ground
  const engine::Vec3 way = CameraView::Ins().CameraPosition - vehicle.GetPosition(), size = vehicle.GetBodySize();
  return way.y < kHeight && GameUtil::DistanceWithoutY(way) < std::max(size.x, size.z) / 2 + kNear;
}

}  // namespace

bool VehicleSight::IsInView() const {
  const VehicleBase& self = Self();
  if (!self.IsCameraFocused() &&
      (self.IsDie() ? !IsFreeView && BlocksCamera(self) : self.IsTeam() && HoldsCamera(self)))
    return false;
  if (self.IsTeam() || IsFreeView || self.AntiLight || self.DetectionBulletLight || self.UAVLight) return true;
  const Ref<VehicleBase> observer = VehicleLocalPlayer::GetVehicle();
  if (!observer) return false;
  return mCameraDistance < observer->GetVehicleViewDistance(self) - GetVehicleViewHideDistance(*observer) ||
         (EnemyTeamViewFlag >= 1 && mCameraDistance < observer->GetVehicleDetectDistance(self));
}

EVehicleViewLOD VehicleSight::ChooseLOD() const {
  const VehicleBase& self = Self();
  if (EditorViewLOD != ViewLOD_None) return EditorViewLOD;
  if (self.IsCameraFocused()) return ViewLOD_0;
  if (self.IsDie() || !self.IsRenderable(true) || GameSetting::Quality() == EQuality_Low) return ViewLOD_2;
  return GameActor::GetDistanceViewLOD(mCameraDistance);
}

void VehicleSight::UpdateViewLOD(float DeltaTime) {
  if ((mUpdateViewLODTime -= DeltaTime) > 0) return;
  mUpdateViewLODTime = 0.1f;
  VehicleBase& self = Self();
  VehicleVisual* visual = self.GetVehicleVisual();
  if (!visual || !visual->GetGameObject()) return;
  mCameraDistance = GameActor::GetCameraDistance(visual->GetVehicleBodyCenterPosition());
  const EVehicleView view = IsInView() ? View_InView : View_OutView;
  if (std::exchange(mVehicleView, view) != view) self.ChangeVehicleView(view);
  if (!self.EnabelLOD) return;
  const EVehicleViewLOD lod = ChooseLOD();
  if (std::exchange(mVehicleViewLOD, lod) != lod) self.ChangeVehicleLOD(lod);
}
