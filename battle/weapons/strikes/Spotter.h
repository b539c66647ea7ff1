#pragma once

#include "engine/math/types.h"

class VehicleBase;
class VehicleStatus;

// Reveals enemies to its owner's side, as long as they stay near it.
class Spotter {
public:
  explicit Spotter(bool VehicleStatus::* light) : mLight(light) {}
  void Look(const VehicleBase& owner, engine::Vec3 place, float radius, float DeltaTime);  // each frame
  void End();  // another one finds its own again at once

private:
  bool VehicleStatus::* mLight;
  float mWaits = 0;  // s until it looks again
};
