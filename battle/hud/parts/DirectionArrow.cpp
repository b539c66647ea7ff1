#include "battle/hud/parts/DirectionArrow.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <cmath>

float DirectionArrow::Direction(engine::Vec3 place) {
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  if (!own) return 0;
  const engine::Vec3 way = place - own->GetPosition();
  const float heading = std::atan2(way.x, way.z) * 180 / 3.14159265f;
  return GameUtil::Signed180(GameUtil::Angle0To360(heading - own->GetCameraFollowAngle()));
}

void DirectionArrow::PointTo(engine::Vec3 place, float seconds) {
  if (!mObject) return;
  const float wanted = -Direction(place);
  const float now = mObject->LocalEuler().z;
  const bool appears = !mObject->ActiveSelf();
  mObject->SetActive(true);
  mObject->SetLocalEuler({0, 0, appears ? wanted : GameUtil::LerpAngle(now, wanted, std::min(1.f, 10 * seconds))});
}

void DirectionArrow::Hide() {
  if (mObject) mObject->SetActive(false);
}
