#include "battle/weapons/skills/Volley.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "scene/camera/CameraFallow.h"
#include "tables/rows_battle.h"

using engine::Vec3;

int FireVolley(BattleSkillBase& skill, const SkillTrigger& trigger, const Volley& volley) {
  const Ref<VehicleBase> owner = skill.VehicleOwner();
  const Ref<VehicleWeapon> weapon = volley.weapon ? volley.weapon : skill.WeaponOwner();
  const StdBullet* row = skill.BulletInfo();
  if (!owner || !weapon || !row) return 0;
  Vec3 sum;
  int count = 0;
  const auto models = weapon->WeaponFireSlots();
  for (std::size_t model = 0; model < models.size(); ++model) {
    const VehicleWeaponFireSlot& slot = models[model];
    const int muzzles = int(slot.FireBasePoses.size());
    BulletRef last;
    Ref<engine::Node> flash;
    for (int i = 0; i < (volley.muzzle ? std::min(1, muzzles) : muzzles); ++i) {
      const std::size_t muzzle = std::size_t(volley.muzzle ? *volley.muzzle % muzzles : i);
      const Ref<engine::Node>& from = slot.FireBasePoses[muzzle];
      last = from ? BulletManager::Spawn(int(row->id)) : BulletRef();
      if (!last) continue;
      flash = slot.FireParticlePoses[muzzle];
      const Vec3 start = from->Position();
      last->BattleSkill = &skill;
      last->BulletTriggerTime = trigger.TriggerTime;
      last->Values = volley.values.value_or(BulletValues(*weapon));
      last->Fire({.Owner = owner,
                  .Weapon = weapon,
                  .Target = volley.target,
                  .FirePos = from,
                  .Start = start,
                  .Dir = volley.target ? Normalize(volley.target->GetPosition() - start)
                         : volley.at   ? Normalize(*volley.at - start)
                                       : from->Forward(),
                  .TargetPos = volley.at.value_or(start)});
      sum += start;
      ++count;
      BattleBulletBase& bullet = *last;
      skill.OnBulletFired(trigger.preTurn, trigger.curTurn, bullet);
      if (i + 1 == muzzles || volley.muzzle)
        if (owner->IsCameraFocused() || owner->IsRenderable(true))
          bullet.PlayFireEffect(flash, start, !volley.flashes || volley.flashes(model));
    }
  }
  owner->PlayFireEffect(skill);
  if (count > 0 && owner->IsCameraFocused() && !owner->IsFreeView)
    CameraFallow::EnableShootEffect(sum * (1 / float(count)), weapon->ShootDistortion, weapon->ShootShakeValue, 0);
  skill.ResetSkill();
  skill.SetSkillRepaceBulletInfo(nullptr);
  return count;
}
