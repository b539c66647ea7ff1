#include "battle/vehicle/HelicopterVehicle.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/FlightHeight.h"
#include "core/util/Geometry.h"

#include <cmath>

HelicopterVehicle::HelicopterVehicle(const NewVehicle& made)
    : VehicleBase(made), mHelicopterVisual(std::make_unique<HelicopterVehicleVisual>(*this)) {
  LoadVehicleModel(made);
}

void HelicopterVehicle::DestoryVechicle() {
  VehicleBase::DestoryVechicle();
  mHelicopterVisual->DestoryVheicle();
}

// Height above the ground; wrecks lie on it.
float HelicopterVehicle::GetTerrainHeightOffset() const {
  return IsDie() ? 0 : Data().HelicopterHeight + HelicopterHeightSkillOffset();
}

float HelicopterVehicle::GetVehicleTerrainHeight(engine::Vec3 pos) const {
  return IsDie() ? VehicleBase::GetVehicleTerrainHeight(pos) : FlightHeight(*this, pos);
}

// If the player doesn't steer, the helicopter turns to where the camera looks, once that isn't in front of it. Not
// during the countdown, in which players already look around.
engine::Vec2 HelicopterVehicle::GetVehicleMoveAxis(engine::Vec2 stick) const {
  constexpr float kFront = 30;  // degrees to each side
  const Battlefield* battle = Battlefield::Now();
  if (!battle || !battle->IsGameReady()) return stick;
  if (!IsLocalVehicle() || std::abs(stick.x) >= 0.01f || (ReleaseAimedTarget && !GetAimedTarget())) return stick;
  const float away = GameUtil::DeltaAngle(Logic().angle, GetCameraFollowAngle());
  if (std::abs(away) <= kFront) return stick;
  stick.x = (away > 0) == (stick.y >= 0) ? 1 : -1;
  return stick * (1 / Length(stick));
}
