#include "battle/vehicle/VehicleSight.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "engine/render/camera.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <cmath>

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

// Whether the camera is inside this vehicle, which happens in crowds, or so near to a friend that the hull would fill
// the picture. An enemy who comes that close must be seen.
bool HoldsCamera(const VehicleBase& vehicle) {
  const Ref<engine::Camera> camera = vehicle.ArenaVehicle() ? engine::Camera::Main() : nullptr;
  if (!camera || vehicle.IsCameraFocused()) return false;
  const float near = vehicle.IsTeam() ? 2 : 0.3f;  // m around the hull
  const engine::Pose body = vehicle.GetBodyColliderPose();
  const engine::Vec3 at = Inverse(body.rotation) * (camera->Node().Position() - body.position),
                     half = vehicle.GetBodySize() * 0.5f;
  return std::abs(at.x) < half.x + near && std::abs(at.z) < half.z + near && std::abs(at.y) < 2 * half.y + near;
}

}  // namespace

bool VehicleSight::IsInView() const {
  const VehicleBase& self = Self();
  if (self.IsDie() && !self.IsCameraFocused() && !IsFreeView && BlocksCamera(self)) return false;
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
  mVehicleView = IsInView() ? View_InView : View_OutView;
  // What isn't drawn because the camera is inside is in view nevertheless: it can be aimed at, and is on the map.
  const EVehicleView drawn = HoldsCamera(self) ? View_OutView : mVehicleView;
  if (std::exchange(mDrawnView, drawn) != drawn) self.ChangeVehicleView(drawn);
  if (!self.EnabelLOD) return;
  const EVehicleViewLOD lod = ChooseLOD();
  if (std::exchange(mVehicleViewLOD, lod) != lod) self.ChangeVehicleLOD(lod);
}
