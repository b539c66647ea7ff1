/*
 * Flies a missile that steers itself. Each UpdateBullet works out the speed, asks Steer for the
 * wanted direction, turns mCachedBulletDir part of the way to it, and then explodes or moves on.
 * Only Position and mCachedBulletDir make up the path; LateUpdateBullet poses the model from them,
 * so its trembling never changes where the missile goes. A protected target takes another branch,
 * in which distance and not a cast decides when the missile explodes.
 */
#include "battle/weapons/bullets/TargetRocketBullet.h"

#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "battle/weapons/traps/DisturbBulletTrap.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_battle.h"

#include <algorithm>
#include <cmath>

using engine::Clamp01, engine::Vec3;

namespace {

// Tilts a direction upwards.
Vec3 Raised(Vec3 way, float degrees) {
  // The axis to tilt around is horizontal and at right angles to the way. For a way straight up or
  // down it has no length and can't be normalized, so such a way is returned as it is.
  const Vec3 side = Cross(engine::kUp, way);
  return Length(side) < 0.001f ? way : engine::AngleAxis(-degrees, Normalize(side)) * way;
}

}  // namespace

void TargetRocketBullet::Fire(const BulletLaunch& launch) {
  constexpr float kSteepest = 45, kWhole = 200;  // degrees; metres from which the row's angle applies in full
  Launched(launch);
  mTargetVehicle = launch.Target;
  mTargetPos = launch.TargetPos;
  // The object comes from a pool: a decoy, the time and the distance of the last flight would
  // otherwise steer this one.
  mNewTarget = {};
  mBulletSpeedAccT = mBulletMoveDistance = 0;
  Position = mPos = launch.FirePos ? launch.FirePos->Position() : launch.Start;
  mMaxMoveDistance = GameUtil::DistanceWithoutY(mTargetPos, mPos);
  // A near target gets a flatter launch, or the missile would climb over it. A row with 60 degrees
  // is cut to 45; for a target 50 m away a quarter of that applies, 11.25 degrees.
  const float tilt = std::clamp(GetBulletType()->fire_yaw_angle, -kSteepest, kSteepest);
  mDir = mCachedBulletDir = Raised(launch.Dir, tilt * Clamp01(mMaxMoveDistance / kWhole));
  mStartCamPos = launch.Owner ? launch.Owner->GetCameraTargetPosition(true) : mPos;
  GetGameObject()->SetPose(mPos, engine::LookRotation(mDir));
  StartFlight();
  Warn();
  AssumeFarHit(mPos, mDir);
}

// ---- flight

void TargetRocketBullet::UpdateBullet(float DeltaTime) {
  constexpr float kQuick = 15;  // turning rate towards a protected target
  if (!IsAlive()) return;
  // Without a vehicle, Steer falls back to mTargetPos, which stays as it was at the launch.
  if (mTargetVehicle && mTargetVehicle->VehicleDestoryed()) mTargetVehicle = nullptr;
  const Vec3 from = Position;
  mBulletSpeedAccT += DeltaTime;
  // From 100 to 180 m/s in 2 s, the speed after 0.5 s is 120 m/s. With no acceleration time the
  // final speed applies at once, and a MaxSpeed below the starting speed doesn't slow the missile
  // down.
  const float ramp = Values.SpeedAccTime > 0 ? Clamp01(mBulletSpeedAccT / Values.SpeedAccTime) : 1;
  const float speed = engine::Lerp(GetBulletSpeed(), std::max(Values.MaxSpeed, GetBulletSpeed()), ramp);
  mBulletMoveDistance += speed * DeltaTime;
  // mNewTarget becomes empty when the decoy's bullet is returned, and the missile then turns back
  // to its first aim.
  Vec3 aim = mNewTarget ? mNewTarget->Position : mTargetPos;
  const Vec3 wanted = Steer(aim);
  const bool isProtected = mTargetVehicle && mTargetVehicle->AntiDaoDan;
  // A share of the difference per step: with AdjustSpeed 15 and a step of 0.02 s it is 0.3. From a
  // share of 1 on, it turns at once.
  mCachedBulletDir = Lerp(mCachedBulletDir, wanted, Clamp01((isProtected ? kQuick : Values.AdjustSpeed) * DeltaTime));
  const Vec3 to = from + mCachedBulletDir * (speed * DeltaTime);
  const float range = GameUtil::DistanceWithoutY(mStartCamPos, to);
  mHitEnity.HitPos = to;
  // The limit here is the length of the path flown, curves included; `range` is only reported. The
  // missile ends at `from`, since the step to `to` hasn't been cast.
  if (mBulletMoveDistance > GetBulletMaxDistance() || (isProtected && NearProtected(to, aim)))
    return OnSelfDestory(from, range);
  // On the way to a protected target nothing is cast, so only NearProtected or the limit above
  // ends that flight.
  if (!isProtected && CastBullet(*this, from, to, GetBulletTargetLayer(), mHitEnity)) {
    mHitEnity.Distance = Length(mHitEnity.HitPos - mPos);
    return DestroyBullet();
  }
  Position = to;
}

// Returns the direction in which the missile should fly. `aim` receives the place that it steers to.
Vec3 TargetRocketBullet::Steer(Vec3& aim) const {
  // share of the distance in which it steers, if there is no target vehicle; then it flies straight on
  constexpr float kSteers = 0.75f;
  // For an aim point 400 m away it steers during the first 300 m. If it steered to the very end,
  // it would turn around after passing the point.
  if (!mTargetVehicle)
    return mBulletMoveDistance < kSteers * mMaxMoveDistance ? Normalize(aim - Position) : mCachedBulletDir;
  // Without automatic aiming it flies to the place given at the launch, even if the vehicle has
  // moved away from there.
  if (!mNewTarget && IsEnableBulletAutoAimToTarget()) aim = MiddleOf(*mTargetVehicle);
  const Vec3 ahead = GameUtil::Get2DDir(mCachedBulletDir), way = aim - Position;
  const float limit =
      Values.AimMissingAngle + (mTargetVehicle->IsHelicopter() ? Values.AimMissingAngleAirAngleIncr : 0);
  // The angle is compared between flattened directions, so a difference in height alone doesn't
  // lose the target. At a limit of 15 degrees a tank 20 degrees aside is lost, but a helicopter
  // with 10 more is still followed. The test is made anew each step, so a target that comes back
  // into the angle is followed again. Decoys are exempt.
  return !mNewTarget && engine::Angle(ahead, GameUtil::Get2DDir(way)) > limit ? ahead : Normalize(way);
}

// Tells whether to explode now, and may choose a decoy for the next step. At 20 m from the vehicle
// with decoys out, the nearest one becomes the aim and nothing explodes; later steps measure to
// that decoy and explode within 1 m of it. Without decoys 6 m are enough.
bool TargetRocketBullet::NearProtected(Vec3 at, Vec3 aim) {
  constexpr float kFuse = 6, kAtDecoy = 1, kDrawn = 30;  // metres
  const auto decoys = mTargetVehicle->GetVehicleType() == EVehicleType::Vehicle_Razi ? std::vector<BulletRef>()
                                                                                     : DecoysOf(*mTargetVehicle);
  const float away = Distance(at, aim);
  if (away < kDrawn && !decoys.empty())
    mNewTarget =
        *std::ranges::min_element(decoys, {}, [&](const BulletRef& one) { return Distance(one->Position, at); });
  return away < (decoys.empty() ? kFuse : kAtDecoy);
}

// The visible missile trembles.
void TargetRocketBullet::LateUpdateBullet(float DeltaTime) {
  // UpdateBullet doesn't touch the node; it is moved here. Each frame draws a new random pitch,
  // and the model turns only a share of the way to it, 0.2 at 0.02 s, which softens the jumps.
  constexpr float kTrembles = 12.5f;  // degrees
  if (!IsAlive()) return;
  const Vec3 way = Raised(mCachedBulletDir, EffectRandom::Between(-kTrembles, kTrembles));
  const Vec3 now = Lerp(GetGameObject()->Forward(), Normalize(way), Clamp01(DeltaTime * 10));
  GetGameObject()->SetPose(Position, engine::LookRotation(now));
}

std::uint32_t TargetRocketBullet::GetBulletTargetLayer() const {
  // A missile may be launched without a weapon, and then hits the default layers.
  return WeaponOwer() ? WeaponOwer()->GetBulletTargetLayer() : VehicleWeapon::DefaultBulletTargetLayer();
}
bool TargetRocketBullet::IsEnableBulletAutoAimToTarget() const {
  return WeaponOwer() && WeaponOwer()->bEnableBulletAutoAimToTarget;
}

// ---- end

void TargetRocketBullet::OnSelfDestory(Vec3 at, float distance) {
  mHitEnity.HitPos = at;
  mHitEnity.HitNormal = -mDir;
  mHitEnity.Distance = distance;
  mHitEnity.HitType = HitType_SelfDestory;
  DestroyBullet();
}

// If the server drives an opponent by itself, the client that computes its collisions also reports whom its missiles
// hit.
void TargetRocketBullet::TriggerBulletDestoryCallback() {
  FlyingBullet::TriggerBulletDestoryCallback();
  const Ref<VehicleBase>& owner = BulletOwer();
  if (owner && owner->IsDrivenHere() && !owner->IsLocalVehicle() && !owner->IsAIController() && mHitEnity.HitVehicle &&
      BattleSkill && !BattleSkill->IsCassetteSkill())
    BattleSkill->OnBulletSkillDestoryCallback(*this);
}

// The targeted player hears where the missile comes from. MissileWarningUI shows it as well.
void TargetRocketBullet::Warn() const {
  constexpr int kLeft = 50003, kRight = 50004, kAhead = 50005, kBehind = 50006;
  constexpr float kHeard = 15;  // metres from the vehicle: near enough to be loud
  if (!mTargetVehicle || !BulletOwer() || mTargetVehicle != VehicleLocalPlayer::GetVehicle() ||
      BulletOwer()->IsTeam(*mTargetVehicle))
    return;
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_GUIDED_MISSILE_DETECTED);
  // 30 degrees count as ahead, 90 as right, -90 as left and -150 as behind.
  const float side = VehicleLocalPlayer::DirectionOf(mPos), off = std::abs(side);  // degrees to the right
  mTargetVehicle->EffectManager().PlayEffect({.StdEffectID = off <= 45    ? kAhead
                                                             : off >= 135 ? kBehind
                                                             : side > 0   ? kRight
                                                                          : kLeft,
                                              .SoundFrom = Normalize(mPos - mTargetVehicle->GetPosition()) * kHeard});
}
