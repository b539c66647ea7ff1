/*
 * Ties three skill kinds and one bullet kind to their classes; Add throws std::logic_error if a
 * kind already has a class.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/bullets/CannonBullet.h"
#include "battle/weapons/skills/CannonCassetteSkill.h"
#include "battle/weapons/skills/GroupSkill.h"

void CannonWeapons(WeaponKinds& kinds) {
  using enum EBattleSkillType;
  kinds.skills.Add<CannonSkill>(ST_CannonSkill);
  kinds.skills.Add<CannonCassetteSkill>(ST_CannonCassetteSkill);
  kinds.skills.Add<GroupSkill>(ST_GroupSkill);
  kinds.bullets.Add<CannonBullet>(EBattleBulletType::BT_CannonBullet);
}
