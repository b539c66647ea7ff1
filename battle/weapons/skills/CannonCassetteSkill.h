#pragma once

#include "battle/weapons/skills/CannonSkill.h"

// A gun with a magazine: one shell per shot, from its muzzles in turn. A magazine either refills by itself, round by
// round, while the trigger isn't pressed, or is reloaded as a whole, when it is empty or the player reloads.
//
// It fires fast, so its shots and hits are sent to the server together, three times a second.
class CannonCassetteSkill : public CannonSkill {
public:
  void Init(const NewSkill& made) override;
  void UpdateSkill(float DeltaTime) override;

  // ---- the player's button
  void OnClientStartSkill() override;
  void OnClientStopSkill() override;
  bool CanTrigger(bool IgnorClientStart) const override;
  bool IsValid() const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;

  // ---- the magazine
  bool CanManualReloadSkill() const override { return !WaitingForServerTrigger() && !IsSendingBachedBullets(); }
  void ManualReloadSkill() override;
  void ReloadSkill() override;
  void UpdateDecSkillCD(float DecCD) override;
  void UpdateElapsingCD(float ElapsingCD) override;

  // ---- what button and crosshair show
  bool IsCassetteSkill() const override { return true; }
  bool IsUIShowCD() const override { return false; }
  float CD() const override;
  bool CanAutoReload() const override;
  float AutoReloadPreCD() const override;
  float ManualReloadCD() const override { return 1 - manualReloadTime_ / (manualReloadCD_ + 0.01f); }
  float ManualReloadCDT() const override { return manualReloadTime_; }
  bool IsManualReloading() const override { return isManualReloading_; }
  bool IsReloading() const override;
  engine::Color SkillColor() const override;

  // ---- its shells
  void OnBulletSkillFireCallback(BattleBulletBase& Bullet) override;
  void OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) override;
  void OnAIBulletSkillFireCallback(BattleBulletBase& Bullet) override;
  void OnAIBulletSkillDestroyCallback(BattleBulletBase& Bullet) override;
  bool IsSendingBachedBullets() const { return !report_.fires.empty() || !report_.hits.empty(); }

protected:
  void ResetSkillTriggerTime() override;
  virtual void OnAutoReloadBulletFinished();          // the magazine has filled itself
  virtual bool FireDirectionAlignmentCamera() const;  // the gun points where the player looks
  void AddHit(const BattleBulletBase& Bullet, const PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO& info, engine::Vec3 vehicle);
  void AddBulletFall(const BattleBulletBase& Bullet);  // for kinds that report where they came down

private:
  bool FillsItself() const;
  bool IsOwn() const;
  bool IsOwnOrWatched() const;  // the player's own, or a watched one that reloads
  double SinceLastRound() const { return SkillRealTimeSinceStartup() - lastAutoLoadTime_ + cacheDecSkillCDTime_; }
  void BeginManualReload(float seconds);
  void EndManualReload();
  void UpdateAutoReload();
  void UpdateManualReload(float DeltaTime);
  void UpdateAutoReloadMessgae();
  void UpdateBatchedBullets(float DeltaTime);

  // The next report to the server.
  PROTO_ARENA_LOGIC::TCM_SUSTAINED_FIRE report_;
  PROTO_ARENA_LOGIC::TCM_BULLET_FALL falls_;
  float fireSendTime_ = 0;  // s until then

  // The magazine that fills itself. Ticks are those of the client's clock, ms.
  std::uint32_t autoReloadStartTime_ = 0;                  // when the trigger was released
  int autoReloadBulletCount_ = 0;                          // regained rounds that weren't reported yet,
  std::uint32_t autoReloadBegin_ = 0, autoReloadEnd_ = 0;  // within this time
  bool reportAutoReload_ = false;
  double lastAutoLoadTime_ = 0;  // s: of the last round, shot or letting go

  // The one that is changed, s.
  bool isManualReloading_ = false;
  bool wantsReload_ = false;  // the player reloaded while the last shells were still to be reported
  float manualReloadTime_ = 0, manualReloadCD_ = 0;  // left, of
  double manualReloadTriggerTime_ = 0;

  float cacheDecSkillCDTime_ = 0;   // s that the server took off the next round or change
  bool isTriggerSkill_ = false;     // the button is down
  bool isTriggeringSkill_ = false;  // and it has fired since
  double cachedFireParticleTime_ = -1;
  int fireSlotIndex_ = 0;
};
