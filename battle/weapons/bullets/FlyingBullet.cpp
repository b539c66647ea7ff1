#include "battle/weapons/bullets/FlyingBullet.h"

#include "battle/sound/SoundManager.h"
#include "core/util/EffectRandom.h"
#include "engine/particles/system.h"
#include "tables/rows_battle.h"

void FlyingBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  constexpr float kFull = 25, kAudible = 200;  // metres: up to here at full volume; from here on no softer
  BattleBulletBase::InitBullet(row, model);
  mFireFlyAudio = SoundManager::CreateAudioSource(row.res_fly_sound, false, 1, model, kFull, kAudible);
}

void FlyingBullet::StartFlight() {
  engine::PlayParticles(*GetGameObject(), true);  // not before, or smoke would also appear on the way to here
  mFireFlyAudio->pitch = EffectRandom::Between(0.88f, 1.12f);  // a salvo of equal sounds would be shrill
  SoundManager::PlaySound(mFireFlyAudio, 1, false, true);
  TriggerBulletFireCallback();
}

void FlyingBullet::DestroyBullet() {
  if (!IsAlive()) return;
  PlayExploredEffect();
  TriggerBulletDestoryCallback();
  BattleBulletBase::DestroyBullet();
}
