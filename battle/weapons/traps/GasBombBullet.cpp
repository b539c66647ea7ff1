#include "battle/weapons/traps/GasBombBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/Ground.h"

using engine::Vec3;

void GasBombBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBelow = 15;  // metres
  Launched(launch);
  mPos = launch.Owner->GetPosition();
  if (!launch.Owner->IsHelicopter()) mPos.y -= kBelow;
  Values.TargetPos = GameUtil::GetTerrainPos(mPos, 0, false);
  mDir = Normalize(Values.TargetPos - mPos);
  const float delay = Values.ServerDelayTriggerTime / 1000;
  mDropSpeed = delay > 0 ? Distance(mPos, Values.TargetPos) / delay : GetBulletSpeed();
  bIsGround = false;
  mThing.Lay(Values.TargetPos, 0);
  Position = mPos;
  GetGameObject()->SetPose(mPos, engine::LookRotation(mDir));
  TriggerBulletFireCallback();
  AssumeGroundHit(Values.TargetPos);
  PlayFireEffect({}, launch.Start, false);
}

void GasBombBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  if (bIsGround) {  // the gas stays even if its owner returns in another vehicle
    if (BulletOwer()) mThing.ShowToPlayer(*BulletOwer(), Values.ViewDistance);
    return;
  }
  if (!BulletOwer()) return Vanish();
  const float way = mDropSpeed * DeltaTime;
  if (way >= Distance(Position, Values.TargetPos)) return Land();
  Position = Position + mDir * way;
  GetGameObject()->SetPosition(Position);
}

void GasBombBullet::Land() {
  bIsGround = true;
  Position = Values.TargetPos;
  GetGameObject()->SetPose(Position, {});
  PlayExploredEffect();
  mThing.Lay(Position, Values.DamageRadius);
  mThing.ShowModel(false);
  mCloud.Begin(Values.TrapBattleEffect, Position + engine::kUp * 0.5f);
}

void GasBombBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mCloud.End();
  mThing.SetVisible(false);
  BattleBulletBase::DestroyBullet();
}
