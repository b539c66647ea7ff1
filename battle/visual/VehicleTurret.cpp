/*
 * Turns the drawn turret after the vehicle's aim, with eased angles for turret and gun that Turn
 * moves on and Snap sets at once.
 */
#include "battle/visual/VehicleTurret.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"

using engine::Quat;
using engine::Vec3;
using GameUtil::LerpAngle;

void VehicleTurret::Turn(float DeltaTime, bool force) {
  if (!head_) return;
  const bool softly = force || vehicle_->IsRenderable(true);
  const float step = softly ? GameActor::ScaleFactor(1) * DeltaTime : 1;
  const auto ease = [step](Vec3 from, Vec3 to, float rate) {
    return Vec3{to.x, LerpAngle(from.y, to.y, rate * step), LerpAngle(from.z, to.z, rate * step)};
  };
  turret_ = ease(turret_, ToEuler(vehicle_->GetFireRotation()), 5);
  gun_ = ease(gun_, ToEuler(vehicle_->GetFireYawRotation()), 12.5f);
  // Aligns the turret with the hull.
  const Quat head = engine::FromEuler(turret_);
  // The shortest turn from the head's up to the hull's tilts the turret with the slope.
  head_->SetRotation(engine::FromToRotation(head * engine::kUp, body_->Up()) * head);
}

void VehicleTurret::Snap() {
  if (!head_) return;
  turret_ = ToEuler(vehicle_->GetFireRotation());
  gun_ = ToEuler(vehicle_->GetFireYawRotation());
  // A step of 0 keeps the angles just set and only poses the head.
  Turn(0, true);
}
