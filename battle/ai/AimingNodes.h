#pragma once

#include "battle/vehicle/AIMainNode.h"

// Where a vehicle's gun points.

// Whether ground or a house is between the vehicle's gun and the target.
bool IsCovered(const VehicleBase& vehicle, const VehicleBase& target);

// Turns the gun to a place and drops its target, until "Clear" restores the previous one.
struct AISetAimPos final : AINodeBase {
  static constexpr Ports kPorts{.in = {"In", "Clear"}, .out = {"Turning", "Finished", "Failed"}, .vars = {"DestPos"}};
  void Activated() override;

private:
  static constexpr float kNone = -1000;
  void Restore();

  bool turningFinished_ = false;
  Ref<VehicleBase> cacheAimTarget_;
  float cacheAngle_ = kNone;  // degrees
};

// Whether the gun points at the target and nothing hides it. The game's own graphs use AIHasShot; others may use this.
struct AIAimAtTarget final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}};
  void Activated() override;
};

// Whether a shell would reach the target: the gun points at it, and neither the ground nor a friend is in the way.
struct AIHasShot final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}};
  bool bAtOnce = true;  // false: also if the gun must still turn, or a friend drive on
  static void Describe(auto& v) { v("bAtOnce", &AIHasShot::bAtOnce); }
  void Activated() override;
};
