/*
 * Fires one shot of a weapon. The function at the end walks the weapon's models and their muzzles,
 * has the local helper spawn and launch a bullet at each chosen muzzle, and hands each bullet to
 * the skill. Effects on the vehicle and the skill's reset follow the loop and happen even when no
 * bullet left. Without an owner, a weapon or a bullet row it returns 0 and resets nothing.
 */
#include "battle/weapons/skills/Volley.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "scene/camera/CameraFallow.h"
#include "tables/rows_battle.h"

using engine::Vec3;

namespace {

BulletRef Shoot(BattleSkillBase& skill, const SkillTrigger& trigger, const Volley& volley,
                const Ref<VehicleWeapon>& weapon, const Ref<engine::Node>& muzzle) {
  // An empty muzzle slot yields no bullet; the caller skips it and doesn't count it.
  const BulletRef bullet = muzzle ? BulletManager::Spawn(int(skill.BulletInfo()->id)) : BulletRef();
  if (!bullet) return {};
  const Vec3 start = muzzle->Position();
  bullet->BattleSkill = &skill;
  bullet->BulletTriggerTime = trigger.TriggerTime;
  bullet->Values = volley.values.value_or(BulletValues(*weapon));
  // A vehicle to follow takes precedence over a place, and a place over the barrel. The direction
  // is worked out from each muzzle, so the paths of several bullets meet at the same point.
  bullet->Fire({.Owner = skill.VehicleOwner(),
                .Weapon = weapon,
                .Target = volley.target,
                .FirePos = muzzle,
                .Start = start,
                .Dir = volley.target ? Normalize(volley.target->GetPosition() - start)
                       : volley.at   ? Normalize(*volley.at - start)
                                     : muzzle->Forward(),
                .TargetPos = volley.at.value_or(start)});
  return bullet;
}

}  // namespace

int FireVolley(BattleSkillBase& skill, const SkillTrigger& trigger, const Volley& volley) {
  const Ref<VehicleBase> owner = skill.VehicleOwner();
  const Ref<VehicleWeapon> weapon = volley.weapon ? volley.weapon : skill.WeaponOwner();
  if (!owner || !weapon || !skill.BulletInfo()) return 0;
  Vec3 sum;
  int count = 0;
  const auto models = weapon->WeaponFireSlots();
  for (std::size_t model = 0; model < models.size(); ++model) {
    const VehicleWeaponFireSlot& slot = models[model];
    const int muzzles = int(slot.FireBasePoses.size());
    // A model without muzzles gets no pass even when one muzzle is asked for, so the remainder
    // below never divides by zero. Muzzle 5 of a model with 4 becomes muzzle 1.
    for (int i = 0; i < (volley.muzzle ? std::min(1, muzzles) : muzzles); ++i) {
      const std::size_t muzzle = std::size_t(volley.muzzle ? *volley.muzzle % muzzles : i);
      const BulletRef bullet = Shoot(skill, trigger, volley, weapon, slot.FireBasePoses[muzzle]);
      if (!bullet) continue;
      const Vec3 start = slot.FireBasePoses[muzzle]->Position();
      sum += start;
      ++count;
      BattleBulletBase& fired = *bullet;  // the skill may end the bullet, which invalidates the BulletRef
      skill.OnBulletFired(trigger.preTurn, trigger.curTurn, fired);
      // Once per model. The player also hears vehicles that are behind them or behind a house.
      if (i + 1 == muzzles || volley.muzzle)
        fired.PlayFireEffect(slot.FireParticlePoses[muzzle], start, !volley.flashes || volley.flashes(model));
    }
  }
  owner->PlayFireEffect(skill);
  if (count > 0 && owner->IsCameraFocused() && !owner->IsFreeView)
    CameraFallow::EnableShootEffect(sum * (1 / float(count)), weapon->ShootDistortion, weapon->ShootShakeValue, 0);
  // The replaced bullet may be cleared only after the loop, because each shot reads BulletInfo()
  // again. It is cleared on the owning skill if there is one.
  skill.ResetSkill();
  (skill.SkillOwner ? *skill.SkillOwner : skill).SetSkillRepaceBulletInfo(nullptr);
  return count;
}
