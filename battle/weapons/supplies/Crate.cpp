/*
 * Adds a parachute and a beacon to a ground bullet; the beacon ends before the base class destroys
 * the bullet.
 */
#include "battle/weapons/supplies/Crate.h"

#include "core/util/SceneUtil.h"

void Crate::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  GroundBullet::InitBullet(row, model);
  // May be null; ShowParachute() then does nothing.
  mParachute = GameUtil::FindSubGameObject(model, "touluosan");
}

void Crate::ShowParachute(bool shown) {
  if (mParachute) mParachute->SetActive(shown);
}

void Crate::LightBeacon() { mBeacon.Begin(Values.TrapBattleEffect, Position); }

void Crate::DestroyBullet() {
  if (!IsAlive()) return;
  mBeacon.End();
  GroundBullet::DestroyBullet();
}
