/*
 * Turns the state of a skill into the text, share and colour that stand for it. The states are
 * tested in a fixed order, broken, cooldown, reload, then rounds, so a skill in several of them
 * shows the first.
 */
#include "battle/hud/parts/SkillProgress.h"

#include "battle/vehicle/VehicleWeaponGroup.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/util/Text.h"

#include <algorithm>

SkillProgress Progress(const BattleSkillBase& skill) {
  using namespace SkillColors;
  constexpr engine::Color kGrey{0.5f, 0.5f, 0.5f, 1};
  if (skill.IsBroken()) return {"", 1, kGrey};
  const auto waiting = [&](float left, float share) -> SkillProgress {
    // Cut, not rounded: 2.57 s becomes 25 tenths, and anything under 0.1 s already looks ready.
    const int tenths = int(left * 10);
    if (tenths < 1) return {"", 1, CDGreen};
    return {GameUtil::GetCDStr(tenths), share, CDOrange, true};
  };
  SkillProgress progress;
  if (skill.IsUIShowCD()) {
    progress = waiting(skill.CoolDownCDT(), skill.CD());
  } else if (skill.IsManualReloading()) {
    progress = waiting(skill.ManualReloadCDT(), skill.ManualReloadCD());
  } else {
    const int count = std::max(skill.Count(), 0), most = skill.MaxCount();
    progress = {std::to_string(count), most > 0 ? float(count) / float(most) : 0, CDGreen};
  }
  // Red also while it is loaded, if the gun doesn't point where the player looks. A missile without lock only waits.
  const bool aside = progress.waits ? skill.SkillColor() == CDRed && !skill.IsLockingTarget() : !skill.IsValid();
  if (aside) progress.color = CDRed;
  return progress;
}

float ShotPause(const BattleSkillBase& skill) {
  constexpr float kShortest = 0.45f;  // s
  const float pause = skill.SkillCDT();
  // The lower limit for the pause also keeps the division below from a zero.
  if (skill.IsUIShowCD() || skill.IsManualReloading() || skill.IsBroken() || skill.Count() < 1 || pause < kShortest)
    return 0;
  // With a pause of 2 s and CurCDT at 0.5, the result is 1 - 0.25 = 0.75.
  return std::clamp(1 - skill.CurCDT() / pause, 0.f, 1.f);
}

bool IsReloadedByHand(const VehicleWeaponGroup& weapon) {
  return !weapon.CanAutoReload() && weapon.BulletMaxCount() > 1;
}
