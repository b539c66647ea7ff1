#include "battle/weapons/traps/GasBombBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "core/util/Ground.h"

using engine::Vec3;

void GasBombBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBelow = 15;  // metres
  Launched(launch);
  mPos = launch.Start;  // the owner has moved on if the player joins later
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
  bFalls = IsNew();
  if (!bFalls) return UpdateBullet(1.01f * Distance(mPos, Values.TargetPos) / mDropSpeed);  // down at once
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
  const Vec3 next = Position + mDir * way;
  engine::RayHit hit;  // roofs and water stop it, too; from below it comes through the ground
  if (mDir.y < 0 && engine::Linecast(Position, next, kStopsBombs, &hit)) return Land(hit.point);
  if (way >= Distance(Position, Values.TargetPos)) return Land(Values.TargetPos);
  Position = next;
  GetGameObject()->SetPosition(Position);
}

void GasBombBullet::Land(Vec3 place) {
  bIsGround = true;
  Position = place;
  GetGameObject()->SetPose(Position, {});
  AssumeGroundHit(place);
  if (bFalls) PlayExploredEffect();
  mThing.Lay(Position, Values.DamageRadius);
  mThing.ShowModel(false);
  mCloud.Begin(Values.TrapBattleEffect, Position + engine::kUp * 0.5f, bFalls);
}

void GasBombBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mCloud.End();
  mThing.SetVisible(false);
  BattleBulletBase::DestroyBullet();
}
