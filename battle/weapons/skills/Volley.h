#pragma once

#include "battle/weapons/bullets/BulletValues.h"
#include "battle/weapons/skills/BattleSkillBase.h"

#include <functional>
#include <optional>

// One shot of a weapon: bullets from its muzzles, with flash, recoil and jolt. It uses up a round and a replaced
// bullet.
struct Volley {
  std::optional<int> muzzle{};           // of each model only this one, counted round; none: all
  std::optional<engine::Vec3> at{};      // aims there; none: along the barrel
  Ref<VehicleBase> target{};             // for those that follow it
  Ref<VehicleWeapon> weapon{};           // whose muzzles; empty: the skill's own
  std::optional<BulletValues> values{};  // none: as that weapon's
  // Whether this bullet's model shows its flash; none: always.
  std::function<bool(std::size_t model)> flashes{};
};

// How many bullets left.
int FireVolley(BattleSkillBase& skill, const SkillTrigger& trigger, const Volley& volley);
