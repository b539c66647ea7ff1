/*
 * Groups three registries that build skills, bullets and props by kind; declared base classes
 * suffice, since only factory pointers are stored.
 */
#pragma once

#include "battle/weapons/KindRegistry.h"
#include "core/state/RunDatas.h"
#include "tables/enums.h"

class BattleBulletBase;
class BattlePropSkillBase;
class BattleSkillBase;
// The definition must use the same underlying type.
enum class EBattlePropSkillType : std::int32_t;

// The classes behind StdSkill.type, StdBullet.type and StdScienceRace.skill_type.
struct WeaponKinds : RunDatas<WeaponKinds> {
  WeaponKinds();
  KindRegistry<EBattleSkillType, BattleSkillBase> skills{"Skill"};
  KindRegistry<EBattleBulletType, BattleBulletBase> bullets{"Bullet"};
  KindRegistry<EBattlePropSkillType, BattlePropSkillBase> props{"Prop Skill"};
};
