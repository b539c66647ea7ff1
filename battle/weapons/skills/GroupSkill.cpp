/*
 * Shares one button among several guns. OnClientTriggerSkill looks for a gun that can fire,
 * starting with the one whose turn it is, fires it and passes the turn on with Next. UpdateSkill
 * may pass the turn too, between shots, but only for rocket launchers. Start and stop go to all
 * the guns.
 */
#include "battle/weapons/skills/GroupSkill.h"

#include "battle/weapons/skills/TargetRocketSkill.h"
#include "core/app/GameManager.h"

#include <algorithm>

const StdSkill* GroupSkill::SkillInfo() const {
  const BattleSkillBase* skill = GetActiveSubSkill();
  return skill ? skill->SkillInfo() : mSkillInfo;
}

bool GroupSkill::CanAutoReload() const {
  return std::ranges::any_of(mSubSkills, [](const auto& skill) { return skill->CanAutoReload(); });
}

// ---- sub-skills, one for each weapon

void GroupSkill::AddSubSkill(std::shared_ptr<BattleSkillBase> Skill) { mSubSkills.push_back(std::move(Skill)); }

// Both indexes are pulled back into the shorter list: with three guns and index 2, removing one
// leaves 1 as the last index. An empty list gives 0, for which GetSubSkill returns null.
void GroupSkill::RemoveSubSkill(int InstID) {
  const auto found = std::ranges::find(mSubSkills, InstID, [](const auto& skill) { return skill->SkillID(); });
  if (found == mSubSkills.end()) return;
  mSubSkills.erase(found);
  const int last = std::max(0, int(mSubSkills.size()) - 1);
  mSkillIndex = std::min(mSkillIndex, last);
  mPreSkillIndex = std::min(mPreSkillIndex, last);
}

void GroupSkill::Next() {
  mPreSkillIndex = mSkillIndex;
  mSkillIndex = mSubSkills.empty() ? 0 : (mSkillIndex + 1) % int(mSubSkills.size());
}

// If only the other one of two launchers is loaded, it fires next.
void GroupSkill::UpdateSkill(float DeltaTime) {
  BattleSkillBase::UpdateSkill(DeltaTime);
  const BattleSkillBase *skill = GetActiveSubSkill(), *last = GetSubSkill(mPreSkillIndex);
  if (mChangeLocked || !dynamic_cast<const TargetRocketSkill*>(skill) || !last || skill->CanTrigger(true) ||
      !last->CanTrigger(true))
    return;
  mChangeLocked = true;
  Next();
  if (auto* launcher = dynamic_cast<TargetRocketSkill*>(GetActiveSubSkill())) launcher->ResetTargetLockingTime();
}

// ---- input

void GroupSkill::OnClientStartSkill() {
  mChangeLocked = false;
  // All guns hear of the press, not just the active one, because firing asks each of them with
  // CanTrigger(false).
  for (const auto& skill : mSubSkills) skill->OnClientStartSkill();
  BattleSkillBase::OnClientStartSkill();
}

void GroupSkill::OnClientStopSkill() {
  mChangeLocked = false;
  for (const auto& skill : mSubSkills) skill->OnClientStopSkill();
  BattleSkillBase::OnClientStopSkill();
}

// Fires the next gun that can. While none can, it stays the same one's turn, or the numbers on the button would
// flicker.
void GroupSkill::OnClientTriggerSkill() {
  const auto canFire = [](const auto& skill) { return skill->CanTrigger(false); };
  // The search below ends only because at least one gun is known to be able to fire; without this
  // test it would go round forever.
  if (!CanTrigger(false) || std::ranges::none_of(mSubSkills, canFire)) return;
  while (!canFire(GetActiveSubSkill())) Next();
  BattleSkillBase& skill = *GetActiveSubSkill();
  if (!skill.CanAutoReload()) {
    ResetSkillTriggerTime();
    // For a gun that doesn't reload by itself, the group's own clock starts again; CanTrigger
    // compares it with mSkillCDT.
    mCurCDT = 0;
  }
  skill.OnClientTriggerSkill();
  Next();
}

bool GroupSkill::CanTrigger(bool IgnorClientStart) const {
  const BattleSkillBase *skill = GetActiveSubSkill(), *last = GetSubSkill(mPreSkillIndex);
  if (!skill || (!IgnorClientStart && !bClientStartSkill)) return false;
  if (IsRemote()) return true;
  if (IsRaceCompleted() || IsBroken()) return false;
  const auto ready = [](const BattleSkillBase& one) { return one.CurCDT() > one.SkillCDT(); };
  // The previous gun needs no null test: Next and RemoveSubSkill keep its index inside the list as
  // long as there is a gun. One of the three clocks is enough.
  return ready(*last) || ready(*skill) || mCurCDT >= mSkillCDT;
}

void GroupSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  mChangeLocked = false;
  if (BattleSkillBase* skill = GetActiveSubSkill()) skill->OnServerTriggerSkill(trigger);
}
