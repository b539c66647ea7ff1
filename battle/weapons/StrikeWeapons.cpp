/*
 * Ties the kind numbers of strike skills and their bullets to classes. Only a factory per kind is
 * stored, and the objects are built when Make is called. The order of the lines doesn't matter,
 * but a kind that is already registered makes Add throw.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/skills/AimedArea.h"
#include "battle/weapons/strikes/AirStrikeSkill.h"
#include "battle/weapons/strikes/Bombs.h"
#include "battle/weapons/strikes/DetectionSkillBullet.h"
#include "battle/weapons/strikes/RocketSkills.h"
#include "battle/weapons/strikes/UAVSkillBullet.h"

void StrikeWeapons(WeaponKinds& kinds) {
  using enum EBattleSkillType;
  using enum EBattleBulletType;
  // The two enums opened above must not share an enumerator name, or the function won't compile.
  kinds.skills.Add<HERocketSkill>(ST_HERocketSkill);
  kinds.skills.Add<BurnMissile>(ST_BurnMissileSkill);
  kinds.skills.Add<AirDropSupplySkill>(ST_AirDropSupplySkill);
  kinds.skills.Add<GunnerySkill>(ST_GunnerySkill);
  kinds.skills.Add<GodShotSkill>(ST_GodShotSkill);
  kinds.skills.Add<TacticsRocketSkill>(ST_TacticsRocketSkill);
  kinds.skills.Add<DetectionBulletSkill>(ST_DetectionSkill);
  kinds.skills.Add<UAVSkill>(ST_UAVSkill);
  kinds.skills.Add<AirForceEllipseEffectSkill>(ST_AirForceEllipseEffectSkill);
  kinds.skills.Add<AirforceBoxEffectSkill>(ST_AirForceBoxEffectSkill);
  kinds.skills.Add<ArenaCommanderSkill>(ST_CommanderSkill);
  kinds.skills.Add<ThunderstormEllipseEffectSkill>(ST_ThunderstormEllipseEffectSkill);
  // Bullets have a registry of their own, so a bullet kind may have the same number as a skill
  // kind.
  kinds.bullets.Add<AirforceSkillBullet>(BT_AirforceSkillBullet);
  kinds.bullets.Add<AirforceBoxSkillBullet>(BT_AirforceBoxSkillBullet);
  kinds.bullets.Add<RocketSkillBullet>(BT_RocketSkillBullet);
  kinds.bullets.Add<DetectionSkillBullet>(BT_DetectionSkillBullet);
  kinds.bullets.Add<UAVSkillBullet>(BT_UAVSkillBullet);
}
