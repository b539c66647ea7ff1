/*
 * Spawns looping particle effects at nodes of a vehicle and starts or stops them together; as they
 * load later, the wanted state is kept in `blows_` for those that arrive after Blow.
 */
#include "battle/visual/DriveSmoke.h"

void DriveSmoke::Add(const Ref<engine::Node>& at, const std::string& effect) {
  if (!at || effect.empty()) return;
  const auto loaded = [this](Ref<engine::Node> smoke) {
    if (!smoke) return;
    const std::size_t first = particles_.size();
    smoke->Collect(particles_, engine::Include::All);
    // New particles are stopped if the vehicle stands; earlier ones already follow `blows_`.
    if (blows_) return;
    for (std::size_t i = first; i < particles_.size(); ++i) particles_[i]->Stop();
  };
  effects_.push_back(ParticleManager::Spawn(Play_Loop, effect, at, {*this, loaded}));
}

void DriveSmoke::Blow(bool on) {
  if (std::exchange(blows_, on) == on) return;
  for (const auto& particles : particles_) {
    if (!particles) continue;
    if (on)
      particles->Play();
    else
      particles->Stop();
  }
}

void DriveSmoke::Clear() {
  for (const ParticleObjectRef& effect : effects_) ParticleManager::RecycleParticle(effect);
  effects_.clear();
  particles_.clear();
}
