/*
 * Ties the kinds of mines, other traps and supply boxes to their classes, together with the skills
 * for effects and mines. Each line stores a factory under its kind number, from which Make later
 * builds a fresh object.
 */
#include "battle/weapons/WeaponKinds.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "battle/weapons/skills/MineSkill.h"
#include "battle/weapons/supplies/AirDropSupplyBullet.h"
#include "battle/weapons/supplies/DropBoxBullet.h"
#include "battle/weapons/traps/DisturbBulletTrap.h"
#include "battle/weapons/traps/GasBombBullet.h"
#include "battle/weapons/traps/MineBullet.h"

void TrapWeapons(WeaponKinds& kinds) {
  kinds.skills.Add<EffectSkill>(EBattleSkillType::ST_EffectSkill);
  kinds.skills.Add<MineSkill>(EBattleSkillType::ST_MineSkill);
  kinds.skills.Add<MineCassetteSkill>(EBattleSkillType::ST_MineCassetteSkill);
  kinds.bullets.Add<MineBullet>(EBattleBulletType::BT_MineBullet);
  kinds.bullets.Add<DisturbBullet>(EBattleBulletType::BT_DisturbBullet);
  kinds.bullets.Add<GasBombBullet>(EBattleBulletType::BT_GasBomb);
  kinds.bullets.Add<AirDropSupplyBullet>(EBattleBulletType::BT_AirDropSupply);
  // The two captured-supply kinds have separate classes, so each needs its own line; Make returns
  // null for a kind without one.
  kinds.bullets.Add<DropCapturedSupplyBullet>(EBattleBulletType::BT_CapturedSupply);
  kinds.bullets.Add<DropCapturedSupplyExBullet>(EBattleBulletType::BT_CapturedSupplyAll);
  kinds.bullets.Add<DropBoxBullet>(EBattleBulletType::BT_DropBox);
}
