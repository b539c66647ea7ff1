#pragma once

#include "battle/visual/VehicleModel.h"
#include "engine/particles/system.h"
#include "scene/effects/ParticleManager.h"

#include <string>

// What a moving vehicle blows out: smoke of its exhausts, dust of its tracks or wheels.
class DriveSmoke : public Tracked {
public:
  void Add(const Ref<engine::Node>& at, const std::string& effect);
  void Blow(bool on);
  void Clear();

private:
  std::vector<ParticleObjectRef> effects_;
  std::vector<Ref<engine::ParticleSystem>> particles_;  // of these
  bool blows_ = false;
};
