/*
 * Turns an arrow around the crosshair towards a place, smoothly while it is visible.
 */
#include "battle/hud/parts/DirectionArrow.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

void DirectionArrow::PointTo(engine::Vec3 place, float seconds) {
  if (!mObject) return;
  std::optional<engine::Vec3> middle;  // artillery aims from above: the arrow circles the place that it aims at
  if (const auto own = VehicleLocalPlayer::GetVehicle(); own && CameraView::Ins().bTopview)
    middle = own->GetCameraAimedTargetPosition();
  const float wanted = -VehicleLocalPlayer::DirectionOf(place, middle);
  const float now = mObject->LocalEuler().z;
  // Must be read before SetActive. An arrow that appears takes its angle at once; otherwise it
  // covers a fifth of the way in a frame of 0.02 s.
  const bool appears = !mObject->ActiveSelf();
  mObject->SetActive(true);
  mObject->SetLocalEuler({0, 0, appears ? wanted : GameUtil::LerpAngle(now, wanted, std::min(1.f, 10 * seconds))});
}

void DirectionArrow::Hide() {
  if (mObject) mObject->SetActive(false);
}
