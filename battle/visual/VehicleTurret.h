#pragma once

#include "battle/visual/VehicleModel.h"

class VehicleBase;

// A drawn turret and the line of its gun. They follow where the vehicle aims, with a weight of their own.
class VehicleTurret {
public:
  VehicleTurret() = default;
  VehicleTurret(const VehicleBase& vehicle, const VehicleModel& model)
      : vehicle_(&vehicle), head_(model.head), body_(model.body) {}

  void Turn(float DeltaTime, bool force);
  void Snap();                                     // at once
  engine::Vec3 FireAngle() const { return gun_; }  // in the world, degrees
  engine::Vec3 FireDirection() const { return engine::FromEuler(gun_) * engine::kForward; }

private:
  const VehicleBase* vehicle_ = nullptr;
  Ref<engine::Node> head_, body_;
  engine::Vec3 turret_, gun_;  // angles in the world, degrees
};
