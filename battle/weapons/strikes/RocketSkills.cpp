/*
 * Launches unguided rockets and flies them. One skill sends a volley from the vehicle's rocket
 * pods, the other spawns a single rocket above the vehicle; both take speed and range from the
 * science row and do nothing without it. The rocket moves in a straight line, casting over each
 * step, and reports a hit on an enemy vehicle before it ends.
 */
#include "battle/weapons/strikes/RocketSkills.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/skills/Volley.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"

#include <algorithm>

using engine::Vec3;
using A = GameActor;

// ---- skills

Vec3 RocketSkill::GetSkillCastPos() const { return mOwner->GetAimedFireTargetPosition(false); }

BulletValues RocketSkill::RocketValues(float range) const {
  BulletValues values;
  values.Speed = mScience ? float(mScience->flexpeed) : 0;
  values.MaxDistance = range;
  return values;
}

bool HERocketSkill::IsLockingTarget() const { return mOwner && !mOwner->IsDie() && mOwner->GetTurretFireAimedTarget(); }

void HERocketSkill::OnLockTarget(bool isLock) {
  constexpr int kLocked = 40019;  // StdBattleEffect
  const bool shown = isLock && IsActived();
  // The exchange stores the new state and returns the former one, so the effect is added or
  // removed only when the state changes. Without an owner the state stays as it was.
  if (!mOwner || std::exchange(mLockStage, shown) == shown) return;
  if (shown)
    mOwner->EffectManager().KeepEffect(kLocked);
  else
    mOwner->EffectManager().RemoveEffect(kLocked);
}

void HERocketSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  if (!mOwner || mOwner->IsDie() || !mScience) return;
  const auto& groups = mOwner->GetVehicleWeapons();
  // Groups without weapons are passed over, so front() below has an element. If no pod is found,
  // nothing is fired and the skill isn't reset.
  const auto pods = std::ranges::find_if(groups, [](const auto& group) {
    return group->WeaponType == EVehicleEquipmentType::Equipment_Rocket && !group->GetWeapons().empty();
  });
  if (pods == groups.end()) return;
  // Only a place is given, no target, so each tube aims at that point and nothing is followed.
  // FireVolley() also resets the skill.
  FireVolley(*this, trigger,
             {.at = trigger.at,
              .weapon = (*pods)->GetWeapons().front().get(),
              .values = RocketValues(float(mScience->bombrange))});
}

void TacticsRocketSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  constexpr float kAbove = 50;  // metres
  if (!mOwner || mOwner->IsDie() || !mScience) return;
  const Vec3 at = trigger.at, from = mOwner->GetCameraTargetPosition(true) + engine::kUp * kAbove;
  if (const BulletRef rocket = BulletInfo() ? BulletManager::Spawn(int(BulletInfo()->id)) : BulletRef()) {
    rocket->BattleSkill = this;
    rocket->BulletTriggerTime = trigger.TriggerTime;
    // The rocket starts 50 metres up, so its path is longer than the distance on the ground. A
    // range of 120 metres allows 130 of flight.
    rocket->Values = RocketValues(Length(engine::Vec2{float(mScience->bombrange), kAbove}));
    rocket->Fire({.Owner = mOwner, .Weapon = mWeapon, .Start = from, .Dir = Normalize(at - from), .TargetPos = at});
    OnBulletFired(trigger.preTurn, trigger.curTurn, *rocket);
    // OnBulletFired() may have ended the rocket, so the reference is tested again.
    if (rocket && mOwner->IsCameraFocused()) rocket->PlayFireEffect({}, from, true);
  }
  // These steps are outside the block above, so the round is used up even if no rocket could be
  // spawned.
  mOwner->PlayFireEffect(*this);
  ResetSkill();
  SetSkillRepaceBulletInfo(nullptr);
}

// ---- RocketSkillBullet

void RocketSkillBullet::Fire(const BulletLaunch& launch) {
  Launched({.Owner = launch.Owner});
  // Position advances with the flight, while mPos keeps the launch point for the distance of the
  // hit.
  Position = mPos = launch.Start;
  mDir = launch.Dir;
  mBulletMoveDistance = 0;
  GetGameObject()->SetPose(mPos, engine::LookRotation(mDir));
  StartFlight();
  AssumeFarHit(mPos, mDir);
}

void RocketSkillBullet::UpdateBullet(float DeltaTime) {
  constexpr auto kStops = engine::Layers(
      A::LAYER_WATER, A::LAYER_BUNKER, A::LAYER_DESTORY_WOOD, A::LAYER_DESTORY_CONCRETE, A::LAYER_FALL_DOWN_TREE,
      A::LAYER_ACTOR, A::LAYER_ACTOR_LOCAL, A::LAYER_TERRAIN, A::LAYER_INVISIBLE, A::LAYER_BRIDGE,
      A::LAYER_BUNKER_BROKEN, A::LAYER_FALL_DOWN_TREE_GRASS, A::LAYER_BUNKER_BROKEN_BUFF, A::LAYER_JUMP);
  if (!IsAlive()) return;
  const float way = GetBulletSpeed() * DeltaTime;
  const Vec3 to = Position + mDir * way;
  // If the range is used up, the rocket ends at this point. That test comes before the cast, so
  // the step that exceeds the range can't hit anything.
  mHitEnity.HitPos = to;
  mBulletMoveDistance += way;
  if (mBulletMoveDistance > GetBulletMaxDistance()) return DestroyBullet();
  if (CastBullet(*this, Position, to, kStops, mHitEnity)) {
    mHitEnity.Distance = Length(mHitEnity.HitPos - mPos);
    // Teammates and obstacles stop the rocket too, but only an enemy vehicle is reported, and only
    // while the owner exists. The report has to come before DestroyBullet().
    if (mHitEnity.HitVehicle && BulletOwer() && !mHitEnity.HitVehicle->IsTeam(*BulletOwer()))
      TriggerBulletHitFinishedCallback();
    return DestroyBullet();
  }
  Position = to;
  GetGameObject()->SetPosition(to);
}
