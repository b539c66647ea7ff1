#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/bullets/CannonBullet.h"
#include "battle/weapons/skills/CannonSkill.h"

void CannonWeapons(WeaponKinds& kinds) {
  kinds.skills.Add<CannonSkill>(EBattleSkillType::ST_CannonSkill);
  kinds.bullets.Add<CannonBullet>(EBattleBulletType::BT_CannonBullet);
}
