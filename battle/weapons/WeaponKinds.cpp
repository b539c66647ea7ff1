/*
 * Fills the three registries when a WeaponKinds is constructed, so that a kind number from the
 * tables can be turned into an object. Each Add stores a small factory function under its kind,
 * and Make later runs it to build a new object on every call. The order of the lines has no
 * effect, since the kinds are keys of a map. A kind without a line makes Make return null, while a
 * kind listed twice makes Add throw out of the constructor. Add checks that a class derives from
 * the registry's base, so the full class definitions are included here.
 */
#include "battle/weapons/WeaponKinds.h"

#include "battle/weapons/bullets/ArtilleryBullet.h"
#include "battle/weapons/bullets/CannonBullet.h"
#include "battle/weapons/bullets/TargetRocketBullet.h"
#include "battle/weapons/props/PropSkills.h"
#include "battle/weapons/props/RaceBoxes.h"
#include "battle/weapons/props/RaceTargetRocketBullet.h"
#include "battle/weapons/skills/AimedArea.h"
#include "battle/weapons/skills/ArtillerySkill.h"
#include "battle/weapons/skills/CannonCassetteSkill.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "battle/weapons/skills/GroupSkill.h"
#include "battle/weapons/skills/MineSkill.h"
#include "battle/weapons/skills/TargetRocketSkill.h"
#include "battle/weapons/strikes/AirStrikeSkill.h"
#include "battle/weapons/strikes/Bombs.h"
#include "battle/weapons/strikes/DetectionSkillBullet.h"
#include "battle/weapons/strikes/RocketSkills.h"
#include "battle/weapons/strikes/UAVSkillBullet.h"
#include "battle/weapons/supplies/AirDropSupplyBullet.h"
#include "battle/weapons/supplies/DropBoxBullet.h"
#include "battle/weapons/traps/DisturbBulletTrap.h"
#include "battle/weapons/traps/GasBombBullet.h"
#include "battle/weapons/traps/MineBullet.h"

WeaponKinds::WeaponKinds() {
  using enum EBattleSkillType;
  skills.Add<CannonSkill>(ST_CannonSkill);
  skills.Add<CannonCassetteSkill>(ST_CannonCassetteSkill);
  skills.Add<GroupSkill>(ST_GroupSkill);
  // A cassette variant is a kind of its own with its own class, and isn't derived from the plain
  // kind at lookup.
  skills.Add<ArtillerySkill>(ST_ArtillerySkill);
  skills.Add<ArtilleryCassetteSkill>(ST_ArtilleryCassetteSkill);
  skills.Add<TargetRocketSkill>(ST_TargetRocketSkill);
  skills.Add<TargetRocketCassetteSkill>(ST_TargetRocketCassetteSkill);
  skills.Add<EffectSkill>(ST_EffectSkill);
  skills.Add<MineSkill>(ST_MineSkill);
  skills.Add<MineCassetteSkill>(ST_MineCassetteSkill);
  skills.Add<HERocketSkill>(ST_HERocketSkill);
  skills.Add<BurnMissile>(ST_BurnMissileSkill);
  skills.Add<AirDropSupplySkill>(ST_AirDropSupplySkill);
  skills.Add<GunnerySkill>(ST_GunnerySkill);
  skills.Add<GodShotSkill>(ST_GodShotSkill);
  skills.Add<TacticsRocketSkill>(ST_TacticsRocketSkill);
  skills.Add<DetectionBulletSkill>(ST_DetectionSkill);
  skills.Add<UAVSkill>(ST_UAVSkill);
  skills.Add<AirForceEllipseEffectSkill>(ST_AirForceEllipseEffectSkill);
  skills.Add<AirforceBoxEffectSkill>(ST_AirForceBoxEffectSkill);
  skills.Add<ArenaCommanderSkill>(ST_CommanderSkill);
  skills.Add<ThunderstormEllipseEffectSkill>(ST_ThunderstormEllipseEffectSkill);

  using enum EBattleBulletType;
  // The skill enum is still open here, so the names in the two enums must not clash.
  bullets.Add<CannonBullet>(BT_CannonBullet);
  bullets.Add<ArtilleryBullet>(BT_ArtilleryBullet);
  bullets.Add<TargetRocketBullet>(BT_TargetRocketBullet);
  bullets.Add<MineBullet>(BT_MineBullet);
  bullets.Add<DisturbBullet>(BT_DisturbBullet);
  bullets.Add<GasBombBullet>(BT_GasBomb);
  bullets.Add<AirDropSupplyBullet>(BT_AirDropSupply);
  bullets.Add<DropCapturedSupplyBullet>(BT_CapturedSupply);
  bullets.Add<DropCapturedSupplyExBullet>(BT_CapturedSupplyAll);
  bullets.Add<DropBoxBullet>(BT_DropBox);
  bullets.Add<AirforceSkillBullet>(BT_AirforceSkillBullet);
  bullets.Add<AirforceBoxSkillBullet>(BT_AirforceBoxSkillBullet);
  bullets.Add<RocketSkillBullet>(BT_RocketSkillBullet);
  bullets.Add<DetectionSkillBullet>(BT_DetectionSkillBullet);
  bullets.Add<UAVSkillBullet>(BT_UAVSkillBullet);
  bullets.Add<RaceTargetRocketBullet>(BT_RaceTargetRocketBullet);
  // Shares the map with the ordinary mine above, so the two kinds need different numbers, or
  // construction fails with an exception.
  bullets.Add<RaceMineBullet>(BT_RaceMineBullet);
  bullets.Add<RaceHitBoxBullet>(BT_RaceHitBox);
  bullets.Add<RaceAtkBoxBullet>(BT_RaceAtkBox);

  // The header declares this enum without its values, so the names come from an included header
  // that defines it.
  props.Add<PropBulletSkill>(EBattlePropSkillType::PST_BulletSkill);
  props.Add<PropPropSkill>(EBattlePropSkillType::PST_PropSkill);
}
