/*
 * Carries out the two kinds of items: one fires a bullet, the other only tells the server. A
 * bullet item owns its bullet's flight: it spawns it, moves it in OnUpdate and reports what it
 * hit. The player's own use and one shown for another racer go through the same
 * OnServerTriggerSkill, so both look alike.
 */
#include "battle/weapons/props/PropSkills.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tables/store.h"

using engine::Vec3;
using namespace PROTO_ARENA_LOGIC;

void PropBulletSkill::Init(const StdScienceRace& Science, const Ref<VehicleBase>& Owner, int slotId) {
  BattlePropSkillBase::Init(Science, Owner, slotId);
  mSkillBullet = GetMetaData<StdBullet>(Science.bullet_id);
}

// Nothing else moves the bullet.
PropBulletSkill::~PropBulletSkill() {
  if (!mBulletBase) return;
  // Unlinked first, so that the bullet no longer points to an item that is being destroyed. The
  // check above also covers a bullet that has already been returned and perhaps fired again by
  // someone else.
  mBulletBase->BattlePropSkill = nullptr;
  mBulletBase->Vanish();
}

void PropBulletSkill::SendToServerTriggerSkill() {
  const Ref<VehicleBase>& target = mOwner->GetTurretFireAimedTarget();
  const int id = target ? target->GetVehicleID() : -1;
  const Vec3 at = mOwner->GetAimedFireTargetPosition(false);
  // Fired before the message is sent, because the message carries the new bullet's number. If
  // nothing could be fired, kNoBullet goes out and the item still counts as used.
  OnServerTriggerSkill(at, id);
  SendToServerUseItem(mBulletBase ? mBulletBase->GetBulletGUID() : kNoBullet, id, at);
}

void PropBulletSkill::OnServerTriggerSkill(Vec3 TargetPos, int TargetId) {
  const VehicleVisual* visual = mOwner ? mOwner->GetVehicleVisual() : nullptr;
  if (!visual || mOwner->IsDie() || !mSkillBullet) return;
  const Vec3 from = visual->GetVehicleBodyCenterPosition() + engine::kUp * 0.5f;
  mBulletBase = BulletManager::Spawn(int(mSkillBullet->id));
  if (!mBulletBase) return;
  const StdScienceRace& row = *ScienceRaceInfo();
  const Battlefield* arena = Battlefield::Now();
  const Ref<VehicleBase> target = arena ? arena->GetVehicle(TargetId) : nullptr;
  mBulletBase->BattlePropSkill = this;
  // Both speeds are equal, so the bullet doesn't accelerate: 850 in the row gives 85 m/s
  // throughout. The angle is in hundredths of a degree. All this is set before Fire, so that it
  // holds from the first step.
  mBulletBase->Values.Speed = mBulletBase->Values.MaxSpeed = float(row.bullet_speed) / 10;
  mBulletBase->Values.SpeedAccTime = 1;
  mBulletBase->Values.AimMissingAngle = float(row.bullet_Trackangle) / 100;
  mBulletBase->Values.MaxDistance = GetBulletMaxDistance();
  mBulletBase->Fire({.Owner = mOwner,
                     .Target = target,
                     .Start = from,
                     .Dir = Normalize((target ? target->GetPosition() : TargetPos) - from),
                     .TargetPos = TargetPos});
  mBulletBase->PlayFireEffect({}, from, true);
}

void PropBulletSkill::OnUpdate(float DeltaTime) {
  // mBulletBase is empty once the bullet has ended, and later updates do nothing.
  if (mBulletBase) mBulletBase->UpdateBullet(DeltaTime);
}

// One client reports for each racer: the player's own, or the one that computes a computer opponent.
void PropBulletSkill::OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) {
  if (!mOwner || !mOwner->IsDrivenHere()) return;
  const HitEnity& hit = Bullet.GetHitEnity();
  TCM_ITEM_HIT report{.bulletId = Bullet.GetBulletGUID(),
                      .targetType = EHitTargetTypeNone,
                      .targetId = -1,
                      .ranking = mOwner->Race()->RaceRealRank()};
  // A vehicle goes before a race box. A bullet that hit neither is reported as well, with no
  // target and -1.
  if (hit.HitVehicle) {
    report.targetType = EHitTargetTypeVehicle;
    report.targetId = hit.HitVehicle->GetVehicleID();
  } else if (hit.HitType == HitType_RaceBox) {
    report.targetType = EHitTargetTypeTrap;
    report.targetId = hit.TrapId;
  }
  NetSubsystem::Send(std::move(report));
}

void PropPropSkill::SendToServerTriggerSkill() {
  // Neither a bullet nor a target: the place sent is the racer's own.
  SendToServerUseItem(kNoBullet, -1, mOwner->GetPosition());
  mOwner->SetFrameLogicOwnerParamI(FrameParam::LastActionGameTurn, LockStepManager::Instance().GameTurn());
}
