/*
 * Lowers what particle systems emit at medium and low quality. The first OnEnable stores the full
 * values of the systems below the node; every call then compares the quality with the one applied
 * last and sets new values where it differs. These are computed from the stored ones, so repeated
 * changes don't add up.
 */
#include "scene/effects/ParticleQuality.h"

#include <cmath>

using engine::ParticleValue;

namespace {

constexpr float kMedium = 0.75f, kLow = 0.5f;
constexpr float kFew = 3;

void Scale(ParticleValue& value, float factor) {
  for (float* number : {&value.constant, &value.constantMin, &value.multiplier}) *number *= factor;
}
void Floor(ParticleValue& value) {
  for (float* number : {&value.constant, &value.constantMin, &value.multiplier}) *number = std::floor(*number);
}

// High rates stay as they are, since maxParticles limits them. Low rates may drop below one per second or metre.
void ScaleRate(ParticleValue& value, float factor) {
  // With a factor of 0.5, a rate of 10.7 becomes 10, and a rate of 2 becomes 1.
  if (value.constant > kFew)
    Floor(value);
  else
    Scale(value, factor);
}

}  // namespace

ParticleQuality::Emission ParticleQuality::Thinned(Emission emission, float factor) {
  // With a factor of 0.5, a limit of 7 becomes 3, while a limit of 3 stays.
  if (float(emission.maxParticles) > kFew) emission.maxParticles = int(float(emission.maxParticles) * factor);
  ScaleRate(emission.rateOverTime, factor);
  ScaleRate(emission.rateOverDistance, factor);
  for (engine::ParticleBurst& burst : emission.bursts) {
    // At medium, a burst of 5 becomes 3 (3.75 rounded down), and a burst of 1 becomes 0.
    Scale(burst.count, factor);
    Floor(burst.count);
  }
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
    // The stored quality starts as high, so at high quality the first call leaves the system
    // untouched.
    if (!chunk.system || std::exchange(chunk.quality, quality) == quality) continue;
    const Emission emission =
        quality == EQuality_High ? chunk.high : Thinned(chunk.high, quality == EQuality_Low ? kLow : kMedium);
    chunk.system->maxParticles = emission.maxParticles;
    chunk.system->rateOverTime = emission.rateOverTime;
    chunk.system->rateOverDistance = emission.rateOverDistance;
    chunk.system->bursts = emission.bursts;
  }
}
