/*
 * Steers a magazine gun through shooting, refilling and reporting. A press and the server's answer
 * lead to a volley; fired shells then collect in report_, which goes out at intervals from
 * UpdateSkill. While that report holds something, the update of the magazine pauses. Two kinds of
 * magazine share the class, told apart by FillsItself: one regains single rounds, timed from
 * lastAutoLoadTime_, the other runs a timed reload that ends with a full count.
 */
#include "battle/weapons/skills/CannonCassetteSkill.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "battle/weapons/skills/Volley.h"
#include "core/app/GameManager.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;

void CannonCassetteSkill::Init(const NewSkill& made) {
  mMaxCount = mCount = made.Weapon->BulletCount;
  CannonSkill::Init(made);
}

bool CannonCassetteSkill::FillsItself() const { return mWeapon && mWeapon->AutoReloadBullet; }
bool CannonCassetteSkill::IsOwn() const { return mOwner && mOwner->IsLocalVehicle(); }
bool CannonCassetteSkill::IsOwnOrWatched() const { return IsRemoteSkillCDing || IsOwn(); }
bool CannonCassetteSkill::FireDirectionAlignmentCamera() const { return CannonSkill::IsValid(); }

// ---- input

bool CannonCassetteSkill::IsValid() const { return !isManualReloading_ && FireDirectionAlignmentCamera(); }

bool CannonCassetteSkill::CanTrigger(bool IgnorClientStart) const {
  if (!IgnorClientStart && !bClientStartSkill) return false;
  // A magazine that is changed as a whole has to wait for the server's answer to the last request;
  // one that fills itself may ask again before it.
  if (!FillsItself() && (isManualReloading_ || WaitingForServerTrigger())) return false;
  if (IsRemote()) return true;
  return !IsRaceCompleted() && !IsBroken() && IsValid() && Count() > 0 && CurCDT() >= SkillCDT();
}

void CannonCassetteSkill::OnClientStartSkill() {
  CannonSkill::OnClientStartSkill();
  if (!mOwner || mOwner->IsDie() || WaitingForServerTrigger() || IsSendingBachedBullets()) return;
  reportAutoReload_ = true;
  if (!isTriggerSkill_ && autoReloadBulletCount_ == 0) {
    // With no regained round unreported, the span restarts at the last release and ends now;
    // otherwise the span of those rounds is kept for the report.
    autoReloadBegin_ = autoReloadStartTime_;
    autoReloadEnd_ = NetSubsystem::GetClientMTime();
  }
  isTriggerSkill_ = true;
}

void CannonCassetteSkill::ResetSkillTriggerTime() {
  isTriggeringSkill_ = true;
  // A shot drops a postponed reload, and the next round is timed from the shot.
  wantsReload_ = false;
  lastAutoLoadTime_ = SkillRealTimeSinceStartup();
  CannonSkill::ResetSkillTriggerTime();
}

void CannonCassetteSkill::OnClientStopSkill() {
  CannonSkill::OnClientStopSkill();
  // Only a press that fired restarts the refill timer; tapping without a shot doesn't delay the
  // next round.
  if (isTriggeringSkill_) {
    autoReloadStartTime_ = NetSubsystem::GetClientMTime();
    lastAutoLoadTime_ = SkillRealTimeSinceStartup();
    if (autoReloadBulletCount_ == 0) autoReloadBegin_ = autoReloadStartTime_;
  }
  isTriggerSkill_ = isTriggeringSkill_ = false;
}

void CannonCassetteSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  constexpr double kFlashes = 0.3;  // s; more flashes would only cover each other
  // Cleared before the checks, so that the wait ends even if the cast fires nothing.
  mCastAsked = kLongAgo;
  if (!trigger.target || !mOwner || !mWeapon || mOwner->IsDie()) return;
  const auto flashes = [this](std::size_t) {
    const double now = GameManager::RealtimeSinceStartup();
    // With shots 0.2 s apart, the first flashes, the second doesn't, and the third, 0.4 s after
    // the first, does.
    if (now - cachedFireParticleTime_ <= kFlashes) return false;
    cachedFireParticleTime_ = now;
    return true;
  };
  FireVolley(*this, trigger, {.muzzle = ++fireSlotIndex_, .at = trigger.at, .flashes = flashes});
}

// ---- magazine

void CannonCassetteSkill::UpdateSkill(float DeltaTime) {
  CannonSkill::UpdateSkill(DeltaTime);
  if (!mOwner || !mWeapon) return;
  // Has to run before the return below: only sending empties the report, and as long as it isn't
  // empty the magazine stands still.
  if (IsOwn() || mOwner->IsAIController()) UpdateBatchedBullets(DeltaTime);
  const bool returns = FillsItself() && IsWatched();  // watchers are only told when it is full
  if (!(IsOwnOrWatched() || returns) || WaitingForServerTrigger() || IsSendingBachedBullets()) return;
  if (FillsItself())
    UpdateAutoReload();
  else
    UpdateManualReload(DeltaTime);
}

void CannonCassetteSkill::UpdateAutoReload() {
  constexpr float kStep = 0.033f;  // s; interval of this update
  constexpr float kLetGo = 0.5f;   // s without a shot, after which a watched player doesn't hold the trigger any more
  const bool held = IsOwn() ? bClientStartSkill : CurCDT() < kLetGo;
  // With 0.5 s per round, a round comes when more than 0.533 s have passed. Seconds taken off by
  // the server count as passed, for one round only, which is why they are zeroed here.
  if (!held && !IsBroken() && Count() < MaxCount() && SinceLastRound() > PerReloadCDT() + kStep) {
    cacheDecSkillCDTime_ = 0;
    ++autoReloadBulletCount_;
    UpdateCount(Count() + 1);
    if (Count() >= MaxCount()) OnAutoReloadBulletFinished();
    lastAutoLoadTime_ = SkillRealTimeSinceStartup();
    autoReloadEnd_ = NetSubsystem::GetClientMTime();
  }
  UpdateAutoReloadMessgae();
}

void CannonCassetteSkill::OnAutoReloadBulletFinished() {
  if (IsOwn()) SendReloadEnd(false);
}

void CannonCassetteSkill::UpdateAutoReloadMessgae() {
  // The flag is set by a press, so the rounds regained during a pause go out as one report when
  // the next press comes, not one by one.
  if (!std::exchange(reportAutoReload_, false)) return;
  const int rounds = std::exchange(autoReloadBulletCount_, 0);
  if (rounds == 0 || !IsOwn()) return;
  TCM_SUSTAINED_FIRE report;
  report.weaponSlotIndex = std::uint32_t(mWeapon->SlotServerIndex);
  report.gameTurnID = LockStepManager::Instance().GameTurn();
  report.clientTick = NetSubsystem::GetClientMTime();
  report.syncID = std::uint32_t(ServerSyncID);
  report.reload.Make() = {.beginTick = autoReloadBegin_,
                          .endTick = autoReloadEnd_,
                          .bulletIncrease = std::uint32_t(std::min(rounds, MaxCount()))};
  NetSubsystem::Send(std::move(report));
}

void CannonCassetteSkill::UpdateManualReload(float DeltaTime) {
  if (wantsReload_ || IsRemoteSkillCDing || (SkillOwner ? SkillOwner->CanAutoReload() : CanAutoReload()))
    ManualReloadSkill();
  if (!isManualReloading_) return;
  if (IsBroken()) {  // the reload pauses, or begins again if the weapon is broken
    if (IsWeapionBroken())
      BeginManualReload(manualReloadCD_);
    else
      manualReloadTriggerTime_ += DeltaTime;
    return;
  }
  manualReloadTime_ = std::max(0.f, manualReloadTime_ - DeltaTime);
  // The end comes a little after the shown time reaches 0: a reload of 4 s with 0.3 s per round
  // ends after 4.3 s, and with 0 s per round after 4.05 s.
  const double lasts = manualReloadCD_ + std::clamp(PerReloadCDT(), 0.05f, 0.5f);
  if (SkillRealTimeSinceStartup() - manualReloadTriggerTime_ <= lasts) return;
  EndManualReload();
  cacheDecSkillCDTime_ = 0;
  // EndManualReload has sent one end message; for the player's own gun, this sends a second with
  // enableSkill set.
  CDFinished();
}

void CannonCassetteSkill::BeginManualReload(float seconds) {
  isManualReloading_ = true;
  manualReloadCD_ = manualReloadTime_ = seconds;
  manualReloadTriggerTime_ = SkillRealTimeSinceStartup();
}

void CannonCassetteSkill::EndManualReload() {
  if (IsOwn() && !FillsItself()) SendReloadEnd(false);
  isManualReloading_ = IsRemoteSkillCDing = false;
  manualReloadTime_ = 0;
  UpdateCount(MaxCount());
}

void CannonCassetteSkill::ManualReloadSkill() {
  if (!IsOwnOrWatched() || FillsItself() || IsBroken() || isManualReloading_ || Count() == MaxCount()) return;
  // While the server's answer or the report is outstanding, the wish is only stored, and
  // UpdateManualReload tries again.
  wantsReload_ = !CanManualReloadSkill();
  if (wantsReload_) return;
  BeginManualReload(TotalReloadCDT() - cacheDecSkillCDTime_);
  if (IsOwn()) SendReloadBegin(false);
}

void CannonCassetteSkill::ReloadSkill() {
  CannonSkill::ReloadSkill();
  isManualReloading_ = false;
  manualReloadTime_ = 0;
}

void CannonCassetteSkill::UpdateDecSkillCD(float DecCD) {
  cacheDecSkillCDTime_ = DecCD;
  // With rounds left or no reload running, the seconds are just kept for the next round or reload;
  // otherwise the running one gets shorter at once.
  if (Count() > 0 || !isManualReloading_) return;
  manualReloadCD_ -= DecCD;
  manualReloadTime_ -= DecCD;
}

void CannonCassetteSkill::UpdateElapsingCD(float ElapsingCD) {
  CannonSkill::UpdateElapsingCD(ElapsingCD);
  lastAutoLoadTime_ = SkillRealTimeSinceStartup() - ElapsingCD;
  if (!IsOwnOrWatched() || FillsItself() || IsBroken() || isManualReloading_) return;
  // Only the missing share of the magazine is timed: with 6 s in total, 4 of 10 rounds left and 1
  // s elapsed, 6 * 6 / 10 - 1 = 2.6 s remain.
  if (Count() == MaxCount())
    EndManualReload();
  else
    BeginManualReload(
        std::max(0.f, TotalReloadCDT() * float(MaxCount() - Count()) / float(std::max(1, MaxCount())) - ElapsingCD));
}

// ---- values for the button and the crosshair

float CannonCassetteSkill::CD() const {
  // The share of rounds left, 3 of 12 giving 0.25; a magazine that fills itself shows the progress
  // towards its next round instead.
  if (!FillsItself()) return float(Count()) / float(std::max(1, MaxCount()));
  if (PerReloadCDT() <= 0) return 1;
  return engine::Clamp01(float(GameManager::RealtimeSinceStartup() - lastAutoLoadTime_) / PerReloadCDT());
}

bool CannonCassetteSkill::CanAutoReload() const {
  return FillsItself() || (CanManualReloadSkill() && !isManualReloading_ && Count() < 1);
}

float CannonCassetteSkill::AutoReloadPreCD() const {
  if (!FillsItself() || isTriggeringSkill_ || IsBroken() || Count() >= MaxCount()) return 0;
  return std::max(0.f, PerReloadCDT() - float(SinceLastRound()));
}

bool CannonCassetteSkill::IsReloading() const {
  return FillsItself() ? SinceLastRound() < PerReloadCDT() : isManualReloading_;
}

engine::Color CannonCassetteSkill::SkillColor() const {
  if (!FireDirectionAlignmentCamera()) return SkillColors::CDRed;
  // Orange needs an empty magazine and a running reload; an empty one that isn't reloading yet is
  // still green.
  return IsValid() || Count() > 0 ? SkillColors::CDGreen : SkillColors::CDOrange;
}

// ---- reports to the server

void CannonCassetteSkill::OnBulletSkillFireCallback(BattleBulletBase& Bullet) {
  // The fields are unsigned whole numbers: 1.25 is sent as 1250, and a value below 0 as 0.
  const auto thousandths = [](float value) { return std::uint32_t(std::max(0.f, value) * 1000); };
  TBulletFire& fire = report_.fires.emplace_back();
  fire.clientTick = Bullet.BulletTriggerTime;
  fire.bulletID = std::uint32_t(Bullet.GetBulletGUID());
  fire.fireAngle = thousandths(mOwner->GetFireAngle());
  fire.fireYAngle = thousandths(mOwner->GetFireYawAngle());
  fire.moveSpeed = thousandths(Bullet.GetBulletSpeed());
  fire.fireVehiclePos = GameUtil::ToServerPos(mOwner->GetPosition());
}

void CannonCassetteSkill::OnAIBulletSkillFireCallback(BattleBulletBase& Bullet) {
  if (!IsOwn()) OnBulletSkillFireCallback(Bullet);
}

void CannonCassetteSkill::OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) {
  const HitEnity& met = Bullet.GetHitEnity();
  AddHit(Bullet, met.Info(), met.HitVehicle ? met.HitVehicle->GetPosition() : met.HitPos);
}

void CannonCassetteSkill::AddHit(const BattleBulletBase& Bullet, const TCM_BULLET_HIT_INFO& info,
                                 engine::Vec3 vehicle) {
  TBulletHit& hit = report_.hits.emplace_back();
  hit.bulletID = std::uint32_t(Bullet.GetBulletGUID());
  hit.hitPos = GameUtil::ToServerPos(Bullet.GetHitEnity().HitPos);
  hit.vehiclePos = GameUtil::ToServerPos(vehicle);
  hit.HitInfo.Make() = info;
  hit.HitInfo.Make().targetType = std::uint32_t(Bullet.GetHitEnity().TargetType());
}

void CannonCassetteSkill::OnAIBulletSkillDestroyCallback(BattleBulletBase& Bullet) {
  if (!IsOwn()) OnBulletSkillDestoryCallback(Bullet);
}

void CannonCassetteSkill::AddBulletFall(const BattleBulletBase& Bullet) {
  TBulletList& fall = falls_.bulletPos.emplace_back();
  fall.bulletID = std::uint32_t(Bullet.GetBulletGUID());
  fall.hitPos = GameUtil::ToServerPos(Bullet.GetHitEnity().HitPos);
}

void CannonCassetteSkill::UpdateBatchedBullets(float DeltaTime) {
  constexpr float DATA_SEND_TIME = 0.33f;  // s
  fireSendTime_ -= DeltaTime;
  if (fireSendTime_ >= 0) return;
  fireSendTime_ = DATA_SEND_TIME;
  if (IsSendingBachedBullets()) {
    report_.weaponSlotIndex = std::uint32_t(mWeapon->SlotServerIndex);
    report_.gameTurnID = LockStepManager::Instance().GameTurn();
    report_.clientTick = NetSubsystem::GetClientMTime();
    report_.syncID = std::uint32_t(ServerSyncID);
    // The hits of a report share its tick and are counted only now, not when they land.
    for (TBulletHit& hit : report_.hits) {
      hit.clientTick = report_.clientTick;
      CountHit(hit.HitInfo->targetType, *hit.HitInfo);
    }
    // Leaves an empty report behind, which lets the magazine's update and reloads go on.
    TCM_SUSTAINED_FIRE report = std::exchange(report_, {});
    if (mOwner->IsAIController()) {
      TCM_AI_SUSTAINED_FIRE wrapped;
      wrapped.remoteID = std::uint32_t(mOwner->GetVehicleID());
      wrapped.sustainedFire = std::move(report);
      NetSubsystem::Send(std::move(wrapped));
    } else {
      NetSubsystem::Send(std::move(report));
    }
  }
  // Falls go out at the same interval but don't hold up the magazine, as IsSendingBachedBullets
  // ignores them.
  if (!falls_.bulletPos.empty()) NetSubsystem::Send(std::exchange(falls_, {}));
}
