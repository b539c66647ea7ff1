/*
 * Ties two skill kinds and one bullet kind to their classes, so that Make can build the objects
 * from table numbers.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/bullets/TargetRocketBullet.h"
#include "battle/weapons/skills/TargetRocketSkill.h"

void MissileWeapons(WeaponKinds& kinds) {
  using enum EBattleSkillType;
  kinds.skills.Add<TargetRocketSkill>(ST_TargetRocketSkill);
  kinds.skills.Add<TargetRocketCassetteSkill>(ST_TargetRocketCassetteSkill);
  kinds.bullets.Add<TargetRocketBullet>(EBattleBulletType::BT_TargetRocketBullet);
}
