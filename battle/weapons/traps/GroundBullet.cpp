#include "battle/weapons/traps/GroundBullet.h"

void GroundBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  BattleBulletBase::InitBullet(row, model);
  mThing.Init(model);
}

void GroundBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mThing.SetVisible(false);
  TriggerBulletDestoryCallback();
  PlayExploredEffect(ExplosionParticles());
  BattleBulletBase::DestroyBullet();
}
