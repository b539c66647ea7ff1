#include "battle/weapons/traps/SmokeVeil.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"

void SmokeVeil::CreateTarp(engine::Vec3) {
  mFirePos = VehicleOwer->GetPosition();
  mEffect.Begin(VehicleOwer, BulletGUID, TrapInfo->battleeffect, {});
  Hide(true);
}

void SmokeVeil::Hide(bool hidden) {
  constexpr int kHides = 3;  // StdTrap.trapType
  if (VehicleOwer && VehicleOwer->IsHelicopter() && TrapInfo->trapType == kHides) VehicleOwer->HideInGrassViewFlag = hidden;
}

void SmokeVeil::OnUpdate(float) {
  constexpr int kFollows = 10001;  // StdTrap.equip_id
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return;
  mEffect.Show(GameUtil::DistanceWithoutY(mFirePos, player->GetPosition()) <= player->Data()[ActPropDef::ViewDistance] - ViewDistance);
  if (const Ref<engine::Node> cloud = mEffect.Object(); cloud && VehicleOwer && TrapInfo->equip_id == kFollows)
    cloud->SetPosition(mFirePos = VehicleOwer->GetPosition());
}

void SmokeVeil::DestroyBullet() {
  Hide(false);
  mEffect.End();
}
