#include "scene/effects/ParticleQuality.h"

#include <cmath>

using engine::ParticleValue;

namespace {

constexpr float kMedium = 0.75f, kLow = 0.5f;
constexpr float kFew = 3;

void Scale(ParticleValue& value, float factor) {
  for (float* number : {&value.constant, &value.constantMin, &value.multiplier}) *number = std::floor(*number * factor);
}

// A strong stream keeps its rate: the limit thins it.
void ScaleRate(ParticleValue& value, float factor) { Scale(value, value.constant > kFew ? 1 : factor); }

}  // namespace

ParticleQuality::Emission ParticleQuality::Thinned(Emission emission, float factor) {
  if (float(emission.maxParticles) > kFew) emission.maxParticles = int(float(emission.maxParticles) * factor);
  ScaleRate(emission.rateOverTime, factor);
  ScaleRate(emission.rateOverDistance, factor);
  for (engine::ParticleBurst& burst : emission.bursts) Scale(burst.count, factor);
  return emission;
}

void ParticleQuality::OnEnable() {
  if (particles_.empty()) {
    std::vector<Ref<engine::ParticleSystem>> systems;
    Node().Collect(systems, engine::Include::All);
    for (const auto& system : systems)
      particles_.push_back(
          {system, {system->maxParticles, system->rateOverTime, system->rateOverDistance, system->bursts}});
  }
  const EQuality quality = GameSetting::Quality();
  for (ParticleChunk& chunk : particles_) {
    if (!chunk.system || std::exchange(chunk.quality, quality) == quality) continue;
    const Emission emission =
        quality == EQuality_High ? chunk.high : Thinned(chunk.high, quality == EQuality_Low ? kLow : kMedium);
    chunk.system->maxParticles = emission.maxParticles;
    chunk.system->rateOverTime = emission.rateOverTime;
    chunk.system->rateOverDistance = emission.rateOverDistance;
    chunk.system->bursts = emission.bursts;
  }
}
