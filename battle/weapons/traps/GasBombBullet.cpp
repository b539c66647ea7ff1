/*
 * Moves a bomb in a straight line to the terrain at its start point, then replaces the model with
 * a gas cloud and a ring. Fire() fixes the way and the speed, UpdateBullet() advances the bomb
 * until Land(), and from then on only decides whether the player sees the ring.
 */
#include "battle/weapons/traps/GasBombBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "core/util/Ground.h"

using engine::Vec3;

void GasBombBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBelow = 15;  // metres
  Launched(launch);
  pos_ = launch.Start;  // the owner has moved on if the player joins later
  if (!launch.Owner->IsHelicopter()) pos_.y -= kBelow;
  Values.TargetPos = GameUtil::GetTerrainPos(pos_, 0, false);
  dir_ = Normalize(Values.TargetPos - pos_);
  const float delay = Values.ServerDelayTriggerTime / 1000;
  // The speed makes the fall last as long as the server's delay: 30 m in 2 s gives 15 m/s.
  dropSpeed_ = delay > 0 ? Distance(pos_, Values.TargetPos) / delay : GetBulletSpeed();
  isGround_ = false;
  mThing.Lay(Values.TargetPos, 0);
  Position = pos_;
  GetGameObject()->SetPose(pos_, engine::LookRotation(dir_));
  TriggerBulletFireCallback();
  falls_ = IsNew();
  // One percent more than the whole way, so that rounding can't leave the bomb just short of its
  // target.
  if (!falls_) return UpdateBullet(1.01f * Distance(pos_, Values.TargetPos) / dropSpeed_);  // down at once
  PlayFireEffect({}, launch.Start, false);
}

void GasBombBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  if (isGround_) {  // the gas stays even if its owner returns in another vehicle
    if (BulletOwer()) mThing.ShowToPlayer(*BulletOwer(), Values.ViewDistance);
    return;
  }
  if (!BulletOwer()) return Vanish();
  const float way = dropSpeed_ * DeltaTime;
  const Vec3 next = Position + dir_ * way;
  engine::RayHit hit;  // roofs and water stop it, too; from below it comes through the ground
  if (dir_.y < 0 && engine::Linecast(Position, next, kStopsBombs, &hit)) return Land(hit.point);
  // The last step is cut short: with 0.3 m left, a step of 0.5 m ends at the target, not beyond
  // it.
  if (way >= Distance(Position, Values.TargetPos)) return Land(Values.TargetPos);
  Position = next;
  GetGameObject()->SetPosition(Position);
}

void GasBombBullet::Land(Vec3 place) {
  isGround_ = true;
  Position = place;
  GetGameObject()->SetPose(Position, {});
  AssumeGroundHit(place);
  if (falls_) PlayExploredEffect();
  mThing.Lay(Position, Values.DamageRadius);
  // Has to follow Lay(), which shows the model again.
  mThing.ShowModel(false);
  cloud_.Begin(Values.TrapBattleEffect, Position + engine::kUp * 0.5f, falls_);
}

void GasBombBullet::DestroyBullet() {
  if (!IsAlive()) return;
  cloud_.End();
  mThing.SetVisible(false);
  // Passes over GroundBullet's version, which would play an explosion when the gas ends.
  BattleBulletBase::DestroyBullet();
}
