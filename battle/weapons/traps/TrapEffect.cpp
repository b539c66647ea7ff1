/*
 * Plays one looping particle effect, with or without a sound, for a row of StdBattleEffect.
 */
#include "battle/weapons/traps/TrapEffect.h"

#include "battle/sound/SoundManager.h"
#include "battle/visual/BattleEffectManager.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

void TrapEffect::Preload(std::int64_t stdEffect) {
  // Begin picks the level of detail by position, so all three are prepared.
  if (const auto* row = GetMetaData<StdBattleEffect>(stdEffect))
    for (const EVehicleViewLOD lod : {ViewLOD_0, ViewLOD_1, ViewLOD_2})
      ParticleManager::Prespawn(ParticleOf(*row, lod));
}

void TrapEffect::Begin(std::int64_t stdEffect, engine::Vec3 pos, bool heard) {
  const auto* row = GetMetaData<StdBattleEffect>(stdEffect);
  if (!row) return;
  // The earlier loop is recycled before its reference is overwritten. An unknown id has returned
  // above, so it leaves the earlier effect running.
  End();
  mParticle = ParticleManager::Spawn(Play_Loop, ParticleOf(*row, GameActor::GetPointViewLOD(pos)), pos);
  if (heard) SoundManager::PlayAudioSource(StartSound(*row), pos);
}

void TrapEffect::MoveTo(engine::Vec3 pos) const {
  if (const Ref<engine::Node> particles = mParticle.ParticleGameObj()) particles->SetPosition(pos);
}
