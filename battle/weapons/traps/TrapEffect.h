#pragma once

#include "scene/effects/ParticleManager.h"

// The lasting effect of something on the ground: a row of StdBattleEffect. It stays when the vehicle that left it there
// is destroyed, since it still burns or hides others.
class TrapEffect {
public:
  static void Preload(std::int64_t stdEffect);  // otherwise the first one may be over before it appears
  void Begin(std::int64_t stdEffect, engine::Vec3 pos, bool heard = true);  // heard: with its sound
  void End() const { ParticleManager::RecycleParticle(mParticle); }
  void Show(bool shown) const { mParticle.EnableParticle(shown); }
  void MoveTo(engine::Vec3 pos) const;

private:
  ParticleObjectRef mParticle;
};
