#pragma once

#include "battle/weapons/skills/SkillBase.h"
#include "engine/math/types.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <memory>
#include <optional>
#include <span>
#include <string>

class ActorSkillManager;
class BattleBulletBase;
class VehicleWeaponGroup;

// Colours of skill buttons, and of all that shows friend and enemy beside them.
namespace SkillColors {
constexpr engine::Color TextNormalColor{25 / 255.f, 25 / 255.f, 25 / 255.f, 200 / 255.f};
constexpr engine::Color CDRed{1, 0, 0, 0.75f};                              // can't be used
constexpr engine::Color CDOrange{252 / 255.f, 141 / 255.f, 59 / 255.f, 1};  // not yet
constexpr engine::Color CDGreen{74 / 255.f, 227 / 255.f, 239 / 255.f, 1};   // ready
constexpr engine::Color CDIconColor{1, 1, 1, 1};                            // its weapon is the active one
constexpr engine::Color CDIconNotChooseColor{212 / 255.f, 212 / 255.f, 212 / 255.f, 1};
}  // namespace SkillColors

// A cast as it reaches every client.
struct SkillTrigger {
  engine::Vec3 at{};                   // where it is aimed
  std::optional<int> target{};         // the locked vehicle's id, -1: none. Only casts of weapons have it
  int preTurn = 0, curTurn = 0;        // game frames: the one that it is stamped for, and the running one
  std::uint32_t TriggerTime = 0;       // on the caster's clock, ms
  std::optional<engine::Vec3> from{};  // of abilities: the second place of the cast, for most the caster's
  int GameTurn = 0;
};

// From what a skill is made.
struct NewSkill {
  const StdSkill* Info = nullptr;
  Ref<VehicleBase> Owner{};
  Ref<VehicleWeapon> Weapon{};                  // empty: of no weapon
  class BattleSkillBase* GroupSkill = nullptr;  // the group that it joins; null: none
  const StdScience* Science = nullptr;
  std::uint32_t SkillLevel = 0;
};

// Fires one weapon, or performs one special ability, for one vehicle: it has the rounds, the cooldown, and the steps
// from the player's button over the server to the shot. Times are real seconds.
//
//   skill->OnClientStartSkill();    // the button goes down,
//   skill->OnClientTriggerSkill();  // each frame while it is held,
//   skill->OnClientStopSkill();     // up
class BattleSkillBase : public SkillBase {
public:
  virtual void Init(const NewSkill& made);
  void DestoryClearUp() override;
  void UpdateSkill(float DeltaTime) override;  // the manager's step
  const StdBullet* BulletInfo() const override;

  // ---- who it is
  int SkillID() const { return skillID_; }  // by which the server names it
  void SetSkillID(int id) { skillID_ = id; }
  int ServerSyncID = 0;  // copied from the weapon
  std::uint32_t SkillLevel() const { return skillLevel_; }
  virtual std::shared_ptr<VehicleWeaponGroup> WeaponGroup() const;  // null without weapon
  virtual std::string SkillName() const;
  virtual std::string SkillIcon() const;
  virtual bool IsWeaponSkill() const { return true; }
  virtual bool IsCassetteSkill() const { return false; }  // has a magazine
  virtual bool IsRemote() const { return bRemote; }       // of a vehicle that another client drives, or the computer
  virtual void SetRemote(bool Remote);

  // ---- the player's button
  virtual void OnClientStartSkill() { bClientStartSkill = true; }
  virtual void OnClientTriggerSkill() {}
  virtual void OnClientStopSkill() { bClientStartSkill = false; }
  bool IsClientStartSkillState() const { return bClientStartSkill; }
  virtual bool CanTrigger(bool /*IgnorClientStart*/) const { return bClientStartSkill; }
  virtual bool IsCanceledSkill() const { return false; }  // aims first, and can be cancelled
  virtual bool IsActived() const { return false; }        // is being aimed
  virtual void CancelSkill() {}

  // ---- what the button shows
  virtual int Count() const { return mCount; }  // rounds left
  virtual int MaxCount() const { return mMaxCount; }
  virtual float CurCDT() const { return mCurCDT; }  // since the last shot
  virtual float SkillCDT() const { return mSkillCDT > 0 ? mSkillCDT : 0.5f; }
  virtual float PerReloadCDT() const { return mPerReloadCDT; }
  virtual float TotalReloadCDT() const { return mTotalReloadCDT; }
  virtual float CD() const { return std::min(CurCDT() / SkillCDT(), 1.f); }  // 1: cooled down
  virtual float TriggerCD() const { return CD(); }
  virtual float CoolDownCDT() const { return std::max(0.f, SkillCDT() - CurCDT()); }  // left
  virtual std::string CoolDownCDDesc() const;                                         // "3", or "--"
  virtual bool IsUIShowCD() const { return true; }
  virtual bool IsReady() const { return false; }
  virtual bool IsValid() const { return true; }
  virtual bool IsBroken() const;
  virtual bool IsReloading() const { return CurCDT() < SkillCDT(); }
  virtual engine::Color SkillColor() const;
  virtual bool StateEnable() const { return SkillState == PROTO_ARENA_LOGIC::ESkillState::eSkillState_enable; }
  // As set by the server.
  PROTO_ARENA_LOGIC::ESkillState SkillState = PROTO_ARENA_LOGIC::ESkillState::eSkillState_enable;

  // Of magazines.
  virtual bool CanAutoReload() const { return true; }
  virtual float AutoReloadPreCD() const { return 0; }
  virtual float ManualReloadCD() const { return 0; }
  virtual float ManualReloadCDT() const { return 0; }
  virtual bool IsManualReloading() const { return false; }
  virtual bool CanManualReloadSkill() const { return true; }
  virtual void ManualReloadSkill();

  // Of weapons that lock on a target.
  virtual bool LocksOn() const { return false; }
  virtual bool IsLockingTarget() const { return false; }
  virtual engine::Color LockedColor() const { return SkillColors::CDIconColor; }
  virtual float LockTargetCD() const { return 0.0001f; }

  // ---- messages from the server
  virtual void OnServerTriggerSkill(const SkillTrigger&) {}  // it fires
  virtual void OnServerTriggerSkillFinished(int ServerCount, int ServerMaxCount);
  virtual void UpdateParameters(std::span<const float>) {}
  virtual void UpdateCount(int NewCount) { mCount = NewCount; }
  virtual void UpdateMaxCount(int MaxCount) { mMaxCount = MaxCount; }
  virtual void UpdateCD(float SkillCD);
  virtual void UpdateElapsingCD(float ElapsingCD);  // so long ago was the last shot
  virtual void UpdateDecSkillCD(float DecCD) { mTriggerSkillTime -= DecCD; }
  virtual void UpdatePerReloadCD(float ReloadCD) { mPerReloadCDT = ReloadCD; }
  virtual void UpdateTotalReloadCD(float ReloadCD) { mTotalReloadCDT = ReloadCD; }
  virtual void ReloadSkill();       // full and ready
  virtual void ClearSkillCD();      // ready
  virtual void ResetSkill();        // one shot has been fired
  bool IsWatched() const;           // by a spectator, or by a player whose own vehicle is destroyed
  bool IsRemoteSkillCDing = false;  // watched: it reloads

  // ---- shells
  void SetSkillRepaceBulletInfo(const StdBullet* Bullet);                          // for the next shot; null: its own
  virtual void OnBulletFired(int preTurn, int curTurn, BattleBulletBase& bullet);  // it flies since preTurn
  // Of the player's own vehicle, and of one that the computer drives on this client.
  virtual void OnBulletSkillFireCallback(BattleBulletBase&) {}
  virtual void OnBulletSkillDestoryCallback(BattleBulletBase&) {}
  virtual void OnAIBulletSkillFireCallback(BattleBulletBase&) {}
  virtual void OnAIBulletSkillDestroyCallback(BattleBulletBase&) {}
  using HitInfos = std::vector<PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO>;
  virtual void SendToServerFinishSkill(const HitInfos&) {}
  virtual void SendToServerAIFinishSkill(const HitInfos&) {}

  // ---- several skills behind one button (GroupSkill)
  virtual bool IsGroupSkill() const { return false; }
  virtual BattleSkillBase* GetActiveSubSkill() const { return nullptr; }
  virtual void AddSubSkill(std::shared_ptr<BattleSkillBase>) {}
  virtual void RemoveSubSkill(int /*InstID*/) {}
  virtual std::span<const std::shared_ptr<BattleSkillBase>> SubSkills() const { return {}; }
  BattleSkillBase* SkillOwner = nullptr;  // the group that it is part of

  // ---- for computer-controlled vehicles
  virtual bool AICanTrigger() const { return Count() >= 1 && CurCDT() >= SkillCDT(); }
  virtual bool AIIsNeedReload() const { return Count() < 1; }
  virtual void SetAICastId(std::uint32_t) {}
  void ResetAISkillTriggerTime() { ResetSkillTriggerTime(); }
  virtual void UpdataAISkillIndex() {}  // of a group: the next one's turn
  float AIReloadingSkillTotalTime() const { return float(SkillRealTimeSinceStartup() - mTriggerSkillTime); }
  int AICastSkillWeight = 0, AICastSkillWeightMinValue = 0, AICastSkillWeightMaxValue = 0;

  ActorSkillManager* SkillManager = nullptr;  // which steps it

  // ---- Nothing in the game calls what follows.
  bool IsActiveSkill() const;

protected:
  static constexpr double kLongAgo = -1000;
  double SkillRealTimeSinceStartup() const;  // the same for all skills of a vehicle within a step
  virtual void CDStart() { cdtZero_ = cdFinished_ = false; }
  virtual void CDFinished() {
    cdtZero_ = false;
    cdFinished_ = true;
  }
  virtual void ResetSkillTriggerTime();
  virtual void OnLockTarget(bool /*isLock*/) {}  // now and then, while it locks or doesn't
  virtual void SendToServerTriggerSkill();       // asks for a cast at the aimed point
  void AskForCast();                             // the same, and the cooldown begins
  bool WaitingForServerTrigger() const;          // it was requested, but hasn't arrived; false again after a second
  void SendCast(engine::Vec3 at, const Ref<VehicleBase>& target);  // empty: no target
  void UpdateSkillCounters(int target);                            // one more hit, on this vehicle
  bool IsWeapionBroken() const;
  bool IsRaceCompleted() const;

  int mCount = -1, mMaxCount = 1;
  float mCurCDT = 0, mSkillCDT = 1, mPerReloadCDT = 0, mTotalReloadCDT = 0;
  double mTriggerSkillTime = 0;
  bool bRemote = false, bClientStartSkill = false;
  double mCastAsked = kLongAgo;  // real time, s; long ago once the cast has come

private:
  bool IsRealBroken() const;
  void OnSkillLock(bool isLock);

  int skillID_ = -1;
  std::uint32_t skillLevel_ = 0;
  const StdBullet* replaceStdBullet_ = nullptr;
  bool cdtZero_ = false, cdFinished_ = true;
  bool startCD_ = false;
  int lockStage_ = 0;  // 1 it locks, -1 it doesn't, 0: that was reported
  double cachedLastEffectTime_ = 0;
  float timer_ = 0;
};
