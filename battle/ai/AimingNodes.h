#pragma once

#include "battle/vehicle/AIMainNode.h"

// Where a vehicle's gun points.

// Turns the gun to a place and drops its target, until "Clear" restores the previous one.
struct AISetAimPos final : AINodeBase {
  static constexpr Ports kPorts{.in = {"In", "Clear"}, .out = {"Turning", "Finished", "Failed"}, .vars = {"DestPos"}};
  void Activated() override;

private:
  static constexpr float kNone = -1000;
  void Restore();

  bool bTurningFinisded = false;
  Ref<VehicleBase> mCacheAimTarget;
  float mCacheAngle = kNone;  // degrees
};

// Whether the gun points at the target and nothing hides it.
struct AIAimAtTarget final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}};
  void Activated() override;
};
