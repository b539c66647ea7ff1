/*
 * Ties the prop skill kinds and the race bullet kinds to their classes.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/props/PropSkills.h"
#include "battle/weapons/props/RaceBoxes.h"
#include "battle/weapons/props/RaceTargetRocketBullet.h"

void RaceItemWeapons(WeaponKinds& kinds) {
  using enum EBattleBulletType;
  kinds.props.Add<PropBulletSkill>(EBattlePropSkillType::PST_BulletSkill);
  kinds.props.Add<PropPropSkill>(EBattlePropSkillType::PST_PropSkill);
  // These go into the same map as the ordinary bullets, so their numbers must differ from those of
  // all other bullet kinds.
  kinds.bullets.Add<RaceTargetRocketBullet>(BT_RaceTargetRocketBullet);
  kinds.bullets.Add<RaceMineBullet>(BT_RaceMineBullet);
  kinds.bullets.Add<RaceHitBoxBullet>(BT_RaceHitBox);
  kinds.bullets.Add<RaceAtkBoxBullet>(BT_RaceAtkBox);
}
