/*
 * Fires a gun when the server confirms the cast, and tells the server what its shells did. Holding
 * the button asks for a cast once the gun is aligned and cooled down; the answer starts the
 * volley, and the callbacks of the shells turn into fire and hit messages, wrapped with the
 * vehicle's id if the computer drives it. The start and end of the cooldown are announced too, and
 * Splash works out whom a burst hurts.
 */
#include "battle/weapons/skills/CannonSkill.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/DamageHeight.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "battle/weapons/skills/Volley.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;

// ---- input

bool CannonSkill::IsValid() const { return mOwner && mOwner->IsFireDirectionAlignmentCameraDirection(); }

bool CannonSkill::CanTrigger(bool IgnorClientStart) const {
  if (!IgnorClientStart && !bClientStartSkill) return false;
  // A remote vehicle passes without a check of race, aim, damage or cooldown.
  if (IsRemote()) return true;
  return !IsRaceCompleted() && IsValid() && !IsBroken() && CurCDT() >= SkillCDT();
}

void CannonSkill::OnClientTriggerSkill() {
  // Runs each frame while the button is held, but asking restarts the cooldown, so the player's
  // next request passes only after SkillCDT.
  if (CanTrigger(false)) AskForCast();
}

void CannonSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  // Tests that the field is there, not that something is locked: -1, no target, still fires.
  if (trigger.target && mOwner && !mOwner->IsDie()) FireVolley(*this, trigger, {.at = trigger.at});
}

// ---- reports to the server

TCM_BULLET_FIRE CannonSkill::FireRecord(const BattleBulletBase& Bullet) const {
  TCM_BULLET_FIRE fire;
  fire.weaponSlotIndex = Bullet.WeaponOwer() ? std::uint32_t(Bullet.WeaponOwer()->SlotServerIndex) : 0;
  fire.gameturnID = LockStepManager::Instance().GameTurn();
  fire.clientTick = Bullet.BulletTriggerTime;
  fire.bulletID = std::uint32_t(Bullet.GetBulletGUID());
  fire.syncID = std::uint32_t(ServerSyncID);
  fire.moveSpeed = std::uint32_t(Bullet.GetBulletSpeed() * 1000);
  return fire;
}

TCM_BULLET_HIT CannonSkill::HitRecord(const BattleBulletBase& Bullet) const {
  const HitEnity& hit = Bullet.GetHitEnity();
  TCM_BULLET_HIT record;
  record.bulletID = std::uint32_t(Bullet.GetBulletGUID());
  record.gameturnID = LockStepManager::Instance().GameTurn();
  record.hitPos = GameUtil::ToServerPos(hit.HitPos);
  record.vehiclePos = GameUtil::ToServerPos(hit.HitVehicle ? hit.HitVehicle->GetPosition() : hit.HitPos);
  record.HitInfo = {hit.Info()};
  // front() is valid since the line above has just put in exactly one entry.
  if (const VehicleRace* race = mOwner->Race()) record.HitInfo.front().ranking = std::uint32_t(race->RaceRealRank());
  record.bulletOwnerID = std::uint32_t(mOwner->GetVehicleID());
  record.targetType = std::uint32_t(hit.TargetType());
  record.clientTick = NetSubsystem::GetClientMTime();
  return record;
}

void CannonSkill::OnBulletSkillFireCallback(BattleBulletBase& Bullet) {
  mOwner->SyncFireHeadRotate();
  NetSubsystem::Send(FireRecord(Bullet));
}

void CannonSkill::CountHit(std::uint32_t targetType, const TCM_BULLET_HIT_INFO& hit) {
  const Battlefield* arena = Battlefield::Now();
  // Traps and breakables are sorted out before HitRemoteID is looked up among the vehicles.
  if (!arena || targetType == EHitTargetTypeTrap || targetType == EHitTargetTypeBreakable) return;
  const Ref<VehicleBase> vehicle = arena->GetVehicle(int(hit.HitRemoteID));
  if (vehicle && !vehicle->IsDie() && !vehicle->IsTeam(*mOwner)) UpdateSkillCounters(vehicle->GetVehicleID());
}

void CannonSkill::CountHits(const TCM_BULLET_HIT& record) {
  for (const TCM_BULLET_HIT_INFO& hit : record.HitInfo) CountHit(record.targetType, hit);
}

void CannonSkill::OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) {
  TCM_BULLET_HIT record = HitRecord(Bullet);
  // Counted before sending, as the record can't be relied on once it has been moved.
  CountHits(record);
  NetSubsystem::Send(std::move(record));
}

void CannonSkill::OnAIBulletSkillFireCallback(BattleBulletBase& Bullet) {
  // The player's own vehicle reports unwrapped, through OnBulletSkillFireCallback.
  if (mOwner->IsLocalVehicle()) return;
  TCM_AI_BULLET_FIRE fire;
  fire.remoteID = mOwner->GetVehicleID();
  fire.bulletFire = FireRecord(Bullet);
  NetSubsystem::Send(std::move(fire));
}

void CannonSkill::OnAIBulletSkillDestroyCallback(BattleBulletBase& Bullet) {
  if (mOwner->IsLocalVehicle()) return;
  TCM_BULLET_HIT record = HitRecord(Bullet);
  CountHits(record);
  TCM_AI_BULLET_HIT hit;
  hit.remoteID = std::uint32_t(mOwner->GetVehicleID());
  hit.bulletHit = std::move(record);
  NetSubsystem::Send(std::move(hit));
}

// Both reload messages have the same fields, so one template fills either. enableSkill is set only
// when ready is true; otherwise it keeps its default.
template <class Record> static void SendReload(const VehicleWeapon& weapon, int skill, bool ready) {
  Record record;
  record.weaponSlotIndex = std::uint32_t(weapon.SlotServerIndex);
  record.clientTick = NetSubsystem::GetClientMTime();
  if (ready) record.enableSkill = 1;
  record.skillIndex = std::uint32_t(skill);
  NetSubsystem::Send(std::move(record));
}
void CannonSkill::SendReloadBegin(bool ready) const { SendReload<TCM_WEAPON_RELOAD_BEGIN>(*mWeapon, SkillID(), ready); }
void CannonSkill::SendReloadEnd(bool ready) const { SendReload<TCM_WEAPON_RELOAD_END>(*mWeapon, SkillID(), ready); }

void CannonSkill::CDStart() {
  BattleSkillBase::CDStart();
  if (mOwner && mWeapon && mOwner->IsLocalVehicle() && !mWeapon->AutoReloadBullet && !IsBroken()) SendReloadBegin(true);
}

void CannonSkill::CDFinished() {
  BattleSkillBase::CDFinished();
  // Guns of other vehicles and self-filling magazines keep their count here; for the rest, the end
  // of the cooldown means full rounds.
  if (!mOwner || !mWeapon || !mOwner->IsLocalVehicle() || mWeapon->AutoReloadBullet) return;
  mCount = MaxCount();
  SendReloadEnd(true);
}

bool CannonSkill::IsInValidDamageHeight(Vec3 HitPos, Vec3 TargetPos) const {
  return IsInDamageHeight(HitPos, TargetPos, ValidDamageHeight());
}

// Helicopters are damaged at any height, but not through a bridge.
std::vector<CannonSkill::SplashHit> CannonSkill::Splash(const BattleBulletBase& Bullet) const {
  const HitEnity& burst = Bullet.GetHitEnity();
  if (burst.HitType == HitType_None) return {};  // it vanished in flight
  // A direct hit hurts that vehicle alone; the search by radius is for bursts without one.
  if (burst.HitVehicle) return {{burst.HitVehicle, HurtFrom(burst.HitVehicle, burst.HitPos).Info()}};
  std::vector<SplashHit> hits;
  for (VehicleBase* vehicle : Battlefield::Now()->GetVehicles()) {
    if (vehicle == mOwner.get() || vehicle->IsTeam(*mOwner) || vehicle->IsDie()) continue;
    const Vec3 at = vehicle->GetPosition();
    // The edge doesn't count: with a radius of 5, a vehicle at 4.9 can be hurt and one at 5 is
    // spared.
    if (Distance(at, burst.HitPos) >= Bullet.Values.DamageRadius) continue;
    if (vehicle->IsHelicopter() ? BridgeBetween(burst.HitPos, at) : !IsInValidDamageHeight(burst.HitPos, at)) continue;
    hits.emplace_back(vehicle, HurtFrom(vehicle, burst.HitPos).Info());
  }
  return hits;
}
