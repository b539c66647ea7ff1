#include "battle/weapons/supplies/Crate.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/SceneUtil.h"

void Crate::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  GroundBullet::InitBullet(row, model);
  mParachute = GameUtil::FindSubGameObject(model, "touluosan");
}

void Crate::ShowParachute(bool shown) {
  if (mParachute) mParachute->SetActive(shown);
}

// Effects need a vehicle that plays them. If the crate has no owner, the player's does.
void Crate::ShowBeacon() {
  const Ref<VehicleBase> player = BulletOwer() ? BulletOwer() : VehicleLocalPlayer::GetVehicle();
  mBeacon.Begin(player, GetBulletGUID(), Values.TrapBattleEffect, Position);
}

void Crate::DestroyBullet() {
  if (!IsAlive()) return;
  mBeacon.End();
  GroundBullet::DestroyBullet();
}
