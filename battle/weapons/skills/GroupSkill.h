/*
 * Stands in for a set of guns so that the button and the display can treat them as one. Questions
 * about state go through Of to the gun whose turn it is, so the answers change whenever the turn
 * does. The press, the trigger and the choice of the next gun are handled by the group itself,
 * with two indexes into its list.
 */
#pragma once

#include "battle/weapons/skills/BattleSkillBase.h"

#include <vector>

// Several weapons of one kind with one button: they fire in turn. For the rest of the game it looks like the weapon
// whose turn it is.
class GroupSkill final : public BattleSkillBase {
public:
  void UpdateSkill(float DeltaTime) override;

  // ---- its weapons
  bool IsGroupSkill() const override { return true; }
  void AddSubSkill(std::shared_ptr<BattleSkillBase> Skill) override;
  void RemoveSubSkill(int InstID) override;
  // A view into the list itself: adding or removing a weapon can make it invalid.
  std::span<const std::shared_ptr<BattleSkillBase>> SubSkills() const override { return mSubSkills; }
  // Null when there is no weapon left, so callers have to test it.
  BattleSkillBase* GetActiveSubSkill() const override { return GetSubSkill(mSkillIndex); }

  // ---- the player's button
  void OnClientStartSkill() override;
  void OnClientTriggerSkill() override;
  void OnClientStopSkill() override;
  bool CanTrigger(bool IgnorClientStart) const override;
  void OnServerTriggerSkill(const SkillTrigger& trigger) override;
  // Moves the turn on without firing.
  void UpdataAISkillIndex() override { Next(); }

  // ---- those of the weapon whose turn it is
  Ref<VehicleBase> VehicleOwner() const override { return Of(&BattleSkillBase::VehicleOwner); }
  Ref<VehicleWeapon> WeaponOwner() const override { return Of(&BattleSkillBase::WeaponOwner); }
  // Doesn't use Of, because without a weapon it falls back to the group's own row and not to null.
  const StdSkill* SkillInfo() const override;
  std::shared_ptr<VehicleWeaponGroup> WeaponGroup() const override { return Of(&BattleSkillBase::WeaponGroup); }
  std::string SkillName() const override { return Of(&BattleSkillBase::SkillName); }
  std::string SkillIcon() const override { return Of(&BattleSkillBase::SkillIcon); }
  bool IsCassetteSkill() const override { return Of(&BattleSkillBase::IsCassetteSkill); }
  // CanTrigger asks this too, so the group counts as remote exactly when its active weapon does.
  bool IsRemote() const override { return Of(&BattleSkillBase::IsRemote); }
  bool IsReady() const override { return Of(&BattleSkillBase::IsReady); }
  bool IsValid() const override { return Of(&BattleSkillBase::IsValid); }
  bool IsBroken() const override { return Of(&BattleSkillBase::IsBroken); }
  bool IsReloading() const override { return Of(&BattleSkillBase::IsReloading); }
  int Count() const override { return Of(&BattleSkillBase::Count); }
  int MaxCount() const override { return Of(&BattleSkillBase::MaxCount); }
  // The active weapon's clock. The group's own, mCurCDT, is a separate one that only CanTrigger
  // compares.
  float CurCDT() const override { return Of(&BattleSkillBase::CurCDT); }
  float SkillCDT() const override { return Of(&BattleSkillBase::SkillCDT); }
  float PerReloadCDT() const override { return Of(&BattleSkillBase::PerReloadCDT); }
  float TotalReloadCDT() const override { return Of(&BattleSkillBase::TotalReloadCDT); }
  float CD() const override { return Of(&BattleSkillBase::CD); }
  float TriggerCD() const override { return Of(&BattleSkillBase::TriggerCD); }
  float CoolDownCDT() const override { return Of(&BattleSkillBase::CoolDownCDT); }
  std::string CoolDownCDDesc() const override { return Of(&BattleSkillBase::CoolDownCDDesc); }
  bool IsUIShowCD() const override { return Of(&BattleSkillBase::IsUIShowCD); }
  engine::Color SkillColor() const override { return Of(&BattleSkillBase::SkillColor); }
  bool CanAutoReload() const override;  // any of them can
  float AutoReloadPreCD() const override { return Of(&BattleSkillBase::AutoReloadPreCD); }
  float ManualReloadCD() const override { return Of(&BattleSkillBase::ManualReloadCD); }
  float ManualReloadCDT() const override { return Of(&BattleSkillBase::ManualReloadCDT); }
  bool IsManualReloading() const override { return Of(&BattleSkillBase::IsManualReloading); }
  bool LocksOn() const override { return Of(&BattleSkillBase::LocksOn); }
  bool IsLockingTarget() const override { return Of(&BattleSkillBase::IsLockingTarget); }
  engine::Color LockedColor() const override { return Of(&BattleSkillBase::LockedColor); }
  float LockTargetCD() const override { return Of(&BattleSkillBase::LockTargetCD); }

private:
  // Without a weapon left: nothing, 0, false.
  template <class T, class Base> T Of(T (Base::*value)() const) const {
    // A call through a pointer to a virtual member still reaches the override in the weapon's real
    // class. Base is a parameter of its own because a function inherited from SkillBase gives a
    // pointer to a member of SkillBase, even when it is written with BattleSkillBase.
    const BattleSkillBase* skill = GetActiveSubSkill();
    return skill ? (skill->*value)() : T();
  }
  BattleSkillBase* GetSubSkill(int Index) const {
    // The lower bound is tested before the cast, which would turn -1 into a huge index.
    return Index >= 0 && Index < int(mSubSkills.size()) ? mSubSkills[std::size_t(Index)].get() : nullptr;
  }
  void Next();
  // UpdateSkill sets it. The start and the end of a press clear it, and so does a trigger from the
  // server.
  bool mChangeLocked = false;  // it has switched to the launcher that is ready: once for each press

  // The order in which weapons were added is the order in which they fire.
  std::vector<std::shared_ptr<BattleSkillBase>> mSubSkills;
  // Whose turn it is, and whose it was before the last Next. With two weapons, index 0 becomes 1
  // and the previous one 0. Both are 0 at first and may be so with an empty list.
  int mSkillIndex = 0, mPreSkillIndex = 0;
};
