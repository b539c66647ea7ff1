#pragma once

#include "core/setting/GameQuality.h"
#include "engine/node.h"
#include "engine/particles/system.h"

#include <vector>

// Reduces the particles of its node and of all below, by the quality option. It checks that whenever the effect is
// shown again: running effects don't change.
//
// Use it for parts of an effect that can be reduced, such as sparks and smoke; a single flash would vanish.
class ParticleQuality : public engine::Component {
public:
  static constexpr std::string_view kName = "ParticleQuality";
  void OnEnable() override;

private:
  struct Emission {
    int maxParticles;
    engine::ParticleValue rateOverTime, rateOverDistance;
    std::vector<engine::ParticleBurst> bursts;
  };
  struct ParticleChunk {
    Ref<engine::ParticleSystem> system;
    Emission high;  // as its template has it
    EQuality quality = EQuality_High;
  };
  static Emission Thinned(Emission emission, float factor);
  std::vector<ParticleChunk> particles_;
};
