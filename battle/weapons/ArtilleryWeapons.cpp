/*
 * Ties two skill kinds and one bullet kind to their classes, storing factories that Make calls
 * later to build the objects.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/bullets/ArtilleryBullet.h"
#include "battle/weapons/skills/ArtillerySkill.h"

void ArtilleryWeapons(WeaponKinds& kinds) {
  using enum EBattleSkillType;
  kinds.skills.Add<ArtillerySkill>(ST_ArtillerySkill);
  kinds.skills.Add<ArtilleryCassetteSkill>(ST_ArtilleryCassetteSkill);
  kinds.bullets.Add<ArtilleryBullet>(EBattleBulletType::BT_ArtilleryBullet);
}
