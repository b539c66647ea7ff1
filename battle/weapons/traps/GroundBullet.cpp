/*
 * Gives the model to mThing at the start, and at the end hides it with its ring and plays the
 * explosion.
 */
#include "battle/weapons/traps/GroundBullet.h"

#include "battle/lockstep/LockStepManager.h"

#include <cmath>

void GroundBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  BattleBulletBase::InitBullet(row, model);
  mThing.Init(model);
}

bool IsJustLaid(int gameTurn) {
  constexpr float kNew = 2;  // s
  // A start less than 2 s ahead of the clock counts as new, too.
  return std::abs(LockStepManager::Instance().SecondsSince(gameTurn)) < kNew;
}

void GroundBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mThing.SetVisible(false);
  TriggerBulletDestoryCallback();
  PlayExploredEffect(ExplosionParticles());
  BattleBulletBase::DestroyBullet();
}
