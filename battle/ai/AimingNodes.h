#pragma once

#include "battle/ai/AIMainNode.h"

// Where a vehicle's gun points.

// Turns the gun to a place and gives its target up, until "Clear" brings back what it aimed at before.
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
