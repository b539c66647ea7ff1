/*
 * Flies a shell in a straight line and finds out where it ends. Fire puts the pooled object at its
 * start and clears what the last flight left. Each UpdateBullet then moves it by one step and
 * casts along the whole of that step, so that a fast shell doesn't jump over a thin target. The
 * hit is written to mHitEnity before DestroyBullet runs, because the explosion and the callback
 * come from there.
 */
#include "battle/weapons/bullets/CannonBullet.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "core/util/Geometry.h"
#include "engine/render/line.h"

using engine::Vec3;
using enum EVehicleEquipmentType;

namespace {

using A = GameActor;
// Small calibres don't fell trees or break walls.
const HitRow kGunHits[] = {{{A::LAYER_DESTORY_WOOD, A::LAYER_DESTORY_CONCRETE, A::LAYER_FALL_DOWN_TREE,
                             A::LAYER_INVISIBLE, A::LAYER_BUNKER_BROKEN, A::LAYER_FALL_DOWN_TREE_GRASS},
                            HitType_Tree}};
const HitRow kAutocannonHits[] = {{{A::LAYER_BUNKER_BROKEN}, HitType_Tree}};

std::span<const HitRow> ExceptionsOf(const VehicleWeapon& weapon) {
  if (weapon.EquipmentType() == Equipment_CassetteGun) return kGunHits;
  if (weapon.EquipmentType() == Equipment_CassetteCannon) return kAutocannonHits;
  return {};
}

}  // namespace

void CannonBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  BattleBulletBase::InitBullet(row, model);
  mLineRender = model->GetBelow<engine::LineRenderer>(engine::Include::All);
}

void CannonBullet::Fire(const BulletLaunch& launch) {
  constexpr float kShort = 0.5f;  // shortened at first, or the model would stick out of the barrel
  Launched(launch);
  // The casts of one flight share this state, so each launch starts with an empty one.
  mFlight = {};
  mFirePos = launch.FirePos;
  mPos = launch.FirePos ? launch.FirePos->Position() : launch.Start;
  mDir = launch.Dir;
  mStartCamPos = launch.Owner ? launch.Owner->GetCameraTargetPosition(true) : mPos;
  Position = mPos;
  GetGameObject()->SetLocalScale({1, 1, kShort});
  GetGameObject()->SetPose(mPos, engine::LookRotation(mDir));
  if (mLineRender) mLineRender->points = {mPos, mPos};
  TriggerBulletFireCallback();
  AssumeFarHit(mPos, mDir);
}

void CannonBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  const Vec3 from = Position;
  Vec3 to = from + mDir * (GetBulletSpeed() * DeltaTime);
  const float range = GameUtil::DistanceWithoutY(mStartCamPos, to);
  mHitEnity.HitPos = to;
  // The range is tested before the cast, so the step that crosses it hits nothing. With a limit of
  // 1000 m, a shell at 990 m that would move 16 m gets to 1006 m and ends at 990 m, the last place
  // to which the way was tested.
  const bool far = range > GetBulletMaxDistance();
  if (far) {
    mHitEnity.HitPos = from;
    mHitEnity.HitNormal = -mDir;
    mHitEnity.Distance = range;
    mHitEnity.HitType = HitType_SelfDestory;
  }
  if (far || UpdateFire(from, to)) return DestroyBullet();
  if (engine::LineRenderer* const tracer = mLineRender.get()) {
    const engine::Node* const muzzle = mFirePos.get();
    tracer->points.front() = muzzle ? muzzle->Position() : mPos;
    tracer->points.back() = to;
  }
  engine::Node& model = *GetGameObject();
  model.SetLocalScale({1, 1, mDefaultBulletScale});
  model.SetLocalPosition(to);  // BulletManager's node is at the origin, so this is the world position
  Position = to;
}

bool CannonBullet::UpdateFire(Vec3 Start, Vec3& End) {
  // Without its weapon there are no target layers to cast with, so the flight ends here.
  if (!WeaponOwer()) return true;
  const VehicleWeapon& weapon = *WeaponOwer();
  if (!CastBullet(*this, Start, End, weapon.GetBulletTargetLayer(), mHitEnity, ExceptionsOf(weapon), &mFlight))
    return false;
  // Counted from the muzzle, while the range in UpdateBullet is horizontal and counts from the
  // camera target.
  mHitEnity.Distance = Length(mHitEnity.HitPos - mPos);
  End = mHitEnity.HitPos;
  return true;
}

void CannonBullet::DestroyBullet() {
  if (!IsAlive()) return;
  PlayExploredEffect();
  TriggerBulletDestoryCallback();
  BattleBulletBase::DestroyBullet();
}
