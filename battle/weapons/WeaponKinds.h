#pragma once

#include "battle/weapons/KindRegistry.h"
#include "core/state/RunDatas.h"
#include "tables/enums.h"

#include <span>

class BattleBulletBase;
class BattlePropSkillBase;
class BattleSkillBase;
enum class EBattlePropSkillType : std::int32_t;

// The classes behind StdSkill.type, StdBullet.type and StdScienceRace.skill_type. A new kind of weapon registers its
// own in a file that ends with "Weapons.cpp" and has one function, named like the file:
//
//   // battle/weapons/CannonWeapons.cpp
//   void CannonWeapons(WeaponKinds& kinds) {
//     kinds.skills.Add<CannonSkill>(EBattleSkillType::ST_CannonSkill);
//     kinds.bullets.Add<CannonBullet>(EBattleBulletType::BT_CannonBullet);
//   }
struct WeaponKinds : RunDatas<WeaponKinds> {
  WeaponKinds();
  KindRegistry<EBattleSkillType, BattleSkillBase> skills{"Skill"};
  KindRegistry<EBattleBulletType, BattleBulletBase> bullets{"Bullet"};
  KindRegistry<EBattlePropSkillType, BattlePropSkillBase> props{"Prop Skill"};
};

using WeaponKindRows = void(WeaponKinds&);
std::span<WeaponKindRows* const> AllWeapons();  // gathered by the build
