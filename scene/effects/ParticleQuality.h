#pragma once

#include "core/setting/GameQuality.h"
#include "engine/node.h"
#include "engine/particles/system.h"

#include <vector>

// Thins out the particles of its node and of all below, as the quality option says. It looks whenever the effect is
// shown again: what plays already stays as it is.
//
// Put it on the parts of an effect that may be fewer, such as sparks and smoke; a lone flash would vanish.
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
