/*
 * Lays a mine, then on each update shows or hides it for the local player and looks for vehicles
 * that set it off. Fire starts the countdown mMineUpdateTime, which UpdateCheckBoom runs down
 * between two searches. A hit is only reported to the server; the mine stays in place after the
 * report.
 */
#include "battle/weapons/traps/MineBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "tables/rows_battle.h"

void MineBullet::Fire(const BulletLaunch& launch) {
  Launched(launch);
  mMineUpdateTime = ArmedAfter();
  mThing.Lay(launch.Start, Values.TriggerRadius);
  // Place() is read back rather than launch.Start, so the bullet, its distance checks and the
  // shown model share one point.
  Position = mThing.Place();
  GetGameObject()->SetPosition(Position);
  TriggerBulletFireCallback();
  AssumeGroundHit(Position);
  if (IsNew()) PlayFireEffect({}, Position, false);
}

void MineBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  // UpdateVisible and Triggers dereference the owner, so nothing below may run without one.
  if (!BulletOwer()) return Vanish();
  UpdateVisible();
  UpdateCheckBoom(DeltaTime);
}

void MineBullet::UpdateVisible() {
  constexpr int kDetected = 50007;  // StdBattleEffect
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return;
  const float sight = player->Data()[ActPropDef::MineViewDistance] + Values.ViewDistance;
  if (mThing.ShowToPlayer(*BulletOwer(), sight) && GetBulletType()->bPlayMineSound == 1)
    player->EffectManager().PlayEffect(kDetected);
}

bool MineBullet::IsOnHeight(const VehicleBase& vehicle) const {
  // A helicopter that counts is accepted at whatever height it flies; the others must pass the
  // height check.
  return (vehicle.IsHelicopter() && Values.IsIncludeHelicopter) ||
         IsInValidDamageHeight(Position, vehicle.GetPosition());
}
bool MineBullet::Triggers(const VehicleBase& vehicle) const { return Hurts(vehicle) && !vehicle.IsTeam(*BulletOwer()); }
bool MineBullet::Hurts(const VehicleBase& vehicle) const {
  return &vehicle != BulletOwer().get() && (!vehicle.IsHelicopter() || Values.IsIncludeHelicopter);
}

void MineBullet::UpdateCheckBoom(float DeltaTime) {
  constexpr float kInterval = 0.2f;  // s
  if (!Values.IsNeedTrigger || (mMineUpdateTime -= DeltaTime) >= 0) return;
  mMineUpdateTime = kInterval;
  // Two circles are searched: an enemy within TriggerRadius sets the mine off, then those within
  // DamageRadius are reported, the owner's teammates included. With radii of 3 and 8 m, an enemy
  // at 2 m and a teammate of the owner at 6 m are both reported.
  const auto on = VehiclesNear(Position, Values.TriggerRadius,
                               [this](const VehicleBase& one) { return Triggers(one) && IsOnHeight(one); });
  if (on.empty()) return;
  mMineUpdateTime = kReportAgain;
  ReportTriggered(*this, Position, VehiclesNear(Position, Values.DamageRadius, [this](const VehicleBase& one) {
    return Hurts(one) && IsOnHeight(one);
  }));
}

std::string MineBullet::ExplosionParticles() const {
  const VehicleVisual* layer = BulletOwer() ? BulletOwer()->GetVehicleVisual() : nullptr;
  return layer ? layer->Painted().GetPaintMineEffectlRes() : "";
}
