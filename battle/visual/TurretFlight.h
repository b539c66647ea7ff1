#pragma once

#include "engine/node.h"

class VehicleBase;

// The turret of a vehicle that explodes: it flies off in a high curve, and stays where it came down until the vehicle
// respawns. All clients compute the same place.
class TurretFlight {
public:
  void Begin(VehicleBase& vehicle, const Ref<engine::Node>& turret);
  void Step(float time);
  void End();  // back on the hull
  bool Running() const { return bool(turret_); }

private:
  void Throw();

  VehicleBase* vehicle_ = nullptr;
  Ref<engine::Node> turret_;
  engine::Vec3 seat_;   // on the hull, in its space
  float delay_ = 0;     // s before it goes off
  float clock_ = 0;     // 0 … 1 on its way
  float haste_ = 1;     // of the clock: fast at first
  float spin_ = 0;      // degrees a second, about `axis_`
  float rise_ = 0;      // of the curve's control point, metres
  engine::Vec3 way_;    // from the wreck to where it lands
  engine::Vec3 axis_;   // in the world
  engine::Vec3 place_;  // where it is now
  engine::Quat rotation_;
};
