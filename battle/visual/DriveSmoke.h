#pragma once

#include "battle/visual/VehicleModel.h"
#include "engine/particles/system.h"
#include "scene/effects/ParticleManager.h"

#include <string>

// The particles of a moving vehicle: smoke from its exhausts, dust from its tracks or wheels.
class DriveSmoke : public Tracked {
public:
  void Add(const Ref<engine::Node>& at, const std::string& effect);
  void Blow(bool on);
  void Clear();

private:
  std::vector<ParticleObjectRef> effects_;
  std::vector<Ref<engine::ParticleSystem>> particles_;  // of these effects
  bool blows_ = false;
};
