/*
 * Keeps what weapon and special skills share: cooldown, rounds and casting. No cooldown is counted
 * down; mTriggerSkillTime holds the moment of the last cast, UpdateSkill derives the elapsed time
 * mCurCDT from it, and other methods start or end a cooldown by moving that moment. AskForCast
 * starts the cooldown and then sends the cast as a lockstep action, while
 * OnServerTriggerSkillFinished restarts it for vehicles that are watched or driven elsewhere.
 * Updates, reloads and resets also go to the sub-skills.
 */
#include "battle/weapons/skills/BattleSkillBase.h"

#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/bullets/BulletUpdateLogic.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

// Needs a row in made.Info, which is read without a test. Its `cd` is in milliseconds, so 2500
// becomes 2.5 s, and kLongAgo makes the skill ready from the start.
void BattleSkillBase::Init(const NewSkill& made) {
  mSkillInfo = made.Info;
  mOwner = made.Owner;
  mWeapon = made.Weapon;
  mScience = made.Science;
  skillLevel_ = made.SkillLevel;
  skillID_ = int(made.Info->id);
  SkillOwner = made.GroupSkill;
  mSkillCDT = float(made.Info->cd) / 1000;
  mTriggerSkillTime = kLongAgo;
  if (made.Info->bullet_id != 0) mSkillBullet = GetMetaData<StdBullet>(made.Info->bullet_id);
}

void BattleSkillBase::DestoryClearUp() {
  SkillBase::DestoryClearUp();
  replaceStdBullet_ = nullptr;
  SkillOwner = nullptr;
}

// A replacement set from outside wins over the row's own bullet until it is set back to null.
const StdBullet* BattleSkillBase::BulletInfo() const { return replaceStdBullet_ ? replaceStdBullet_ : mSkillBullet; }

// ---- name and owner

std::shared_ptr<VehicleWeaponGroup> BattleSkillBase::WeaponGroup() const {
  const Ref<VehicleWeapon> weapon = WeaponOwner();
  return weapon ? weapon->WeaponGroup.lock() : nullptr;
}
std::string BattleSkillBase::SkillName() const {
  return SkillInfo() ? StringMessageLoc::Loc(SkillInfo()->state_desc) : std::string();
}
std::string BattleSkillBase::SkillIcon() const { return SkillInfo() ? SkillInfo()->icon : std::string(); }
bool BattleSkillBase::IsActiveSkill() const { return SkillInfo() && SkillInfo()->active_skill != 0; }

void BattleSkillBase::SetRemote(bool Remote) {
  bRemote = Remote;
  for (const auto& skill : SubSkills()) skill->SetRemote(Remote);
}

// ---- why it can't be used

bool BattleSkillBase::IsWeapionBroken() const { return mWeapon && !mWeapon->CanFire(); }
bool BattleSkillBase::IsRaceCompleted() const { return mOwner && mOwner->RacingVehicle && mOwner->RaceCompleted; }

// A skill with a science row works even while the owner's CanFire is off, but neither on a dead
// vehicle nor with a broken weapon.
bool BattleSkillBase::IsBroken() const {
  if (IsWeapionBroken()) return true;
  return mOwner && (mOwner->IsDie() || (!mOwner->CanFire && !mScience));
}

// A helicopter that a skill has lifted can fire only rockets. The cooldown of its other weapons continues.
bool BattleSkillBase::IsRealBroken() const {
  return !(mWeapon && mOwner && mWeapon->OnlyRocketFireSign && mOwner->IsSkilledHelicopterHeight());
}

// ---- update

double BattleSkillBase::SkillRealTimeSinceStartup() const {
  return SkillManager ? SkillManager->RealtimeSinceStartup : GameManager::RealtimeSinceStartup();
}

void BattleSkillBase::UpdateSkill(float DeltaTime) {
  const double now = SkillRealTimeSinceStartup();
  const bool dead = mOwner && mOwner->IsDie();
  // If only the owner's CanFire is off, neither branch changes anything: mCurCDT stands still, but
  // the trigger time is kept, so the elapsed time catches up afterwards.
  if (IsBroken() && IsRealBroken()) {
    if (dead || IsWeapionBroken()) {
      constexpr double kCooled = 2000;  // s; after the respawn there is no cooldown, only the rounds are missing
      // Death at 500 s with a cooldown of 10 s gives -1510, long past. A broken weapon gets the
      // present time at each update instead, so its full cooldown begins once it is repaired.
      mTriggerSkillTime = dead ? now - SkillCDT() - kCooled : now;
      mCurCDT = 0;
      mCount = 0;
    }
  } else if (!dead) {
    mCurCDT = float(now - mTriggerSkillTime);
    // cdtZero_ is needed because an elapsed time is never below a cooldown of zero; without it,
    // such a skill would count as finished at once.
    const bool cooling = IsUIShowCD() && (mCurCDT < SkillCDT() || cdtZero_);
    // The exchange finds the change of state, so that CDStart and CDFinished are called once for
    // each change and not at every update.
    const bool changed = std::exchange(startCD_, cooling) != cooling;
    if (changed && cooling) CDStart();
    if (changed && !cooling) CDFinished();
  }
  for (const auto& skill : SubSkills()) skill->UpdateSkill(DeltaTime);
  OnSkillLock(IsLockingTarget());
}

// OnLockTarget is called after the state has lasted for some time, and again as long as it lasts.
void BattleSkillBase::OnSkillLock(bool isLock) {
  // A lock held from 10.0 s on is reported by the first update after 10.3 s. Stage 0 then makes
  // the next call start a new wait, which gives the repetition. If the lock is lost before that,
  // the wait begins anew with 0.5 s.
  const double now = SkillRealTimeSinceStartup();
  const int stage = isLock ? 1 : -1;
  if (lockStage_ != stage) {
    lockStage_ = stage;
    cachedLastEffectTime_ = now;
    timer_ = isLock ? 0.3f : 0.5f;
  }
  if (now - cachedLastEffectTime_ <= timer_) return;
  OnLockTarget(isLock);
  lockStage_ = 0;
}

// ---- cooldown and rounds

std::string BattleSkillBase::CoolDownCDDesc() const {
  // The fraction is cut off, not rounded: 3.9 s shows as 3, and 0.5 s as 0.
  return CoolDownCDT() > 0.1f ? std::to_string(int(CoolDownCDT())) : "--";
}

engine::Color BattleSkillBase::SkillColor() const {
  if (!IsValid()) return SkillColors::CDRed;
  return CanTrigger(true) ? SkillColors::CDGreen : SkillColors::CDOrange;
}

// Takes a new cooldown length in seconds. If a ready skill with 6 s elapsed goes from 5 to 8 s,
// the trigger time moves back by 9 s, and the 15 s now elapsed still exceed 8.
void BattleSkillBase::UpdateCD(float SkillCD) {
  // A skill that is ready stays ready.
  if (SkillCD > 0 && cdFinished_ && SkillCD > mSkillCDT) mTriggerSkillTime -= SkillCD + 1;
  cdtZero_ = cdFinished_ && SkillCD <= 0;
  mSkillCDT = SkillCD;
}

// Takes the time already elapsed, not the time left: with 3 of 10 s given, 7 s remain.
void BattleSkillBase::UpdateElapsingCD(float ElapsingCD) {
  mTriggerSkillTime = SkillRealTimeSinceStartup() - ElapsingCD;
}

// Uses the current time, not that of the running step, which may be older; the elapsed time can
// therefore be slightly negative at first.
void BattleSkillBase::ResetSkillTriggerTime() { mTriggerSkillTime = GameManager::RealtimeSinceStartup() + 0.005; }

// Ends the cooldown but leaves the rounds as they are, unlike ReloadSkill. mCurCDT is set too, so
// that the skill is ready before the next update.
void BattleSkillBase::ClearSkillCD() {
  mTriggerSkillTime = kLongAgo;
  mCurCDT = SkillCDT();
  for (const auto& skill : SubSkills()) skill->ClearSkillCD();
}

void BattleSkillBase::ReloadSkill() {
  mTriggerSkillTime = kLongAgo;
  IsRemoteSkillCDing = false;
  mCurCDT = SkillCDT();
  UpdateCount(MaxCount());
  for (const auto& skill : SubSkills()) skill->ReloadSkill();
}

void BattleSkillBase::ResetSkill() {
  mCurCDT = 0;
  --mCount;
  for (const auto& skill : SubSkills()) skill->ResetSkill();
}

void BattleSkillBase::ManualReloadSkill() {
  for (const auto& skill : SubSkills()) skill->ManualReloadSkill();
}

// ---- casting

void BattleSkillBase::SendToServerTriggerSkill() {
  if (const Ref<VehicleBase> owner = VehicleOwner()) SendCast(owner->GetAimedFireTargetPosition(true), nullptr);
}

void BattleSkillBase::AskForCast() {
  // After a reconnection the run waits for a moment and drops shots: again in the next frame.
  LockStepManager& run = LockStepManager::Instance();
  if (IsWeaponSkill() && (!run.IsReady() || run.IsWaitingForPredictTurn())) return;
  ResetSkillTriggerTime();
  mCurCDT = 0;  // not only from the next update on: another press may come before it
  SendToServerTriggerSkill();
  mCastAsked = GameManager::RealtimeSinceStartup();
}

// Goes by time alone: true for one second after AskForCast has asked, whatever the server answers.
bool BattleSkillBase::WaitingForServerTrigger() const { return GameManager::RealtimeSinceStartup() - mCastAsked <= 1; }

// Does nothing for vehicles other than the local player's, or once that one is dead. A missing
// target is sent as -1.
void BattleSkillBase::SendCast(engine::Vec3 at, const Ref<VehicleBase>& target) {
  const Ref<VehicleBase> owner = VehicleOwner();
  if (!owner || !owner->IsLocalVehicle() || owner->IsDie()) return;
  LockStepManager::Instance().AddAction(SkillCastAction(owner->GetVehicleID(), SkillID(), at,
                                                        target ? target->GetVehicleID() : -1,
                                                        float(NetSubsystem::GetClientMTime()), Count(), MaxCount()));
}

// True in watch mode, and also when the player's own vehicle is dead and the owner is driven
// elsewhere.
bool BattleSkillBase::IsWatched() const {
  const Battlefield* arena = Battlefield::Now();
  const Ref<VehicleBase> owner = VehicleOwner(), own = arena ? arena->GetLocalVehicle() : nullptr;
  return owner && (owner->IsLookBattleMode || (own && own->IsDie() && !owner->IsDrivenHere()));
}

// Only who watches others is told when they reload. Until then their weapons count as loaded after each shot.
void BattleSkillBase::OnServerTriggerSkillFinished(int ServerCount, int ServerMaxCount) {
  if (!mOwner || (!mOwner->IsLookBattleMode && mOwner->IsDrivenHere())) return;
  if (!IsWatched()) {
    mCount = mMaxCount;
  } else if (IsWeaponSkill()) {
    using enum EBattleSkillType;
    const auto group = WeaponGroup();
    const BattleSkillBase* main = group ? group->MainWeaponSkill() : nullptr;
    const auto kind = main && main->SkillInfo() ? EBattleSkillType(main->SkillInfo()->type) : ST_NoneSkill;
    // In watch mode the group that fires becomes the active weapon, but laying a mine doesn't
    // switch to it.
    if (group && mOwner->IsLookBattleMode && kind != ST_MineSkill && kind != ST_MineCassetteSkill)
      mOwner->ActiveWeapon(group);
    if (ServerMaxCount > 0) {
      mMaxCount = ServerMaxCount;
      mCount = ServerCount;
    } else if (mCount < 0) {  // the computer fires, which doesn't report its rounds: it has reloaded
      mCount = mMaxCount - 1;
    }
  }
  // Reached by unwatched vehicles too, so their cooldown also restarts with each cast.
  ResetSkillTriggerTime();
}

// The logic begins at the turn of the shot and is at once given the current turn as well, so that
// a shot learnt of late covers the turns in between.
void BattleSkillBase::OnBulletFired(int preTurn, int curTurn, BattleBulletBase& bullet) {
  FrameLogic::CreateFrameLogic<BulletUpdateLogic>(bullet, preTurn).ApplyOrder(0, preTurn, curTurn, false);
}

void BattleSkillBase::SetSkillRepaceBulletInfo(const StdBullet* Bullet) {
  replaceStdBullet_ = Bullet;
  for (const auto& skill : SubSkills()) skill->SetSkillRepaceBulletInfo(Bullet);
}

void BattleSkillBase::UpdateSkillCounters(int target) {
  const Ref<VehicleBase> owner = VehicleOwner();
  const Ref<VehicleWeapon> weapon = WeaponOwner();
  if (!owner || owner->IsDie() || !weapon) return;  // the last shells of a wreck don't count on the server either
  // The hit goes to each counter for this weapon type, so a single hit can bring several skills
  // nearer.
  for (SkillCountersData& counter : owner->SkillManager().SkillCountersDatas)
    if (counter.HitWeaponType == weapon->EquipmentType()) counter.SetCurHitCount(1, target);
}
