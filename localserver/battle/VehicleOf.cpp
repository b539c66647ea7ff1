/*
 * Turns a garage setup into the record with which a vehicle fights, and rates such records for
 * balancing the sides. SharesOf runs once per setup; the vehicle's props, the granted skills and
 * the props of its weapons are all derived from that one result. Hit points have to be known
 * before the weapons are added, because those of a weapon are computed from them. A vehicle
 * without a row gets the record of a substitute under its own number.
 */
#include "localserver/battle/VehicleOf.h"

#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/Firepower.h"
#include "rules/battle/PlateHp.h"
#include "rules/garage/VehicleAbilities.h"
#include "rules/growth/ScienceValues.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

using PROTO_ARENA_LOGIC::TProp;

namespace {

// Ammunition is only shown in the lobby, and the effect of fire control is already part of the values.
bool GoesToBattle(const PROTO_VEHICLE::stEquip& equip) {
  using enum EVehicleEquipmentType;
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  return row && row->Type > int(Equipment_None) && row->Type <= int(Equipment_Artillery) &&
         row->Type != int(Equipment_Bullet);
}

// An ability that the driver uses. It is ready at the start.
PROTO_ARENA_LOGIC::TSkill AbilityOf(std::uint32_t id, const StdScience& science, std::uint32_t level) {
  constexpr std::uint32_t kAbility = 1;
  const int wait = VehicleAbilities::Wait(science, int(level));
  // escapeTime starts at the full wait, so nothing of the cooldown is left: with a wait of 30,
  // both numbers are 30.
  return {.instID = id,
          .stdID = std::uint32_t(science.id),
          .level = level,
          .escapeTime = wait,
          .coolDownTime = std::uint32_t(wait),
          .type = kAbility};
}

// The abilities that the vehicle has at this rank.
void AddSkills(const VehicleSetup& setup, auto& skills) {
  constexpr std::uint32_t kFirst = 101;  // lower numbers are weapon slots
  const std::span<const PROTO_VEHICLE::stRemouldSkill> raised = setup.All<PROTO_VEHICLE::stRemouldSkill>();
  // The number only goes up when a skill is added, so skills that are still locked or have no row
  // leave no gap.
  for (std::uint32_t id = kFirst; const ProtoVehicleSkill& skill : VehicleAbilities::Of(setup.vehicle)) {
    const auto* science = GetMetaData<StdScience>(skill.SkillID);
    if (!science || setup.rank < skill.UnlockRank) continue;
    const auto own = std::ranges::find(raised, std::uint32_t(skill.SkillID), &PROTO_VEHICLE::stRemouldSkill::SkillID);
    // A skill that the player hasn't raised has no entry in the setup and counts as level 1.
    skills.push_back(AbilityOf(id++, *science, own == raised.end() ? 1 : own->SkillLV));
  }
}

// The commander's ability, and passive skills. If a skill needs a number of hits, the player's client counts them as
// well.
void AddGranted(const FightShares& shares, auto& skills) {
  constexpr std::uint32_t kFirst = 201, kCountsHits = 2, kByItself = 3;  // clients skip the last kind
  for (const GrantedSkill& granted : shares.Skills()) {
    const auto* row = GetMetaData<StdScience>(granted.science);
    if (!row) continue;
    // Counts on from the skills already in the list, so AddSkills has to run first: after three
    // abilities, the first granted skill gets 204.
    const std::uint32_t id = kFirst + std::uint32_t(skills.size());
    if (row->skill_type == int(ScienceValues::SkillType::Initiative))
      skills.push_back(AbilityOf(id, *row, granted.level));
    else
      skills.push_back({.instID = id,
                        .stdID = granted.science,
                        .level = granted.level,
                        .type = row->CountValue ? kCountsHits : kByItself});
  }
}

PROTO_ARENA_LOGIC::TWEAPON_INFO WeaponOf(const PROTO_VEHICLE::stEquip& equip, const FightShares& shares,
                                         int vehicleHp) {
  // The last two digits are the slot on the vehicle: 12304 gives 4. This keeps slots below 100,
  // and so apart from the numbers of skills.
  const std::uint32_t slot = equip.EquipSlotStdID % 100;
  PROTO_ARENA_LOGIC::TWEAPON_INFO weapon{
      .index = slot, .slot = equip.EquipSlotStdID, .stdid = equip.EquipStdID, .rank = equip.Rank, .level = equip.Level};
  const auto props = FightProps(shares, int(slot));
  weapon.props.assign(props.begin(), props.end());
  weapon.HP = std::uint32_t(PlateHp(weapon, vehicleHp));
  return weapon;
}

}  // namespace

VehicleInfo VehicleOf(const VehicleSetup& setup) {
  constexpr std::uint32_t kStandsIn = 110024;  // used for vehicles without a row
  VehicleInfo info{.StdVehicleID = setup.vehicle, .UseEquipPaintStyle = true, .UsePaintTheme = true};
  if (!GetMetaData<StdVehicle>(setup.vehicle)) {
    if (!GetMetaData<StdVehicle>(kStandsIn)) return info;
    // The substitute's row was checked just above, so this calls itself only once. Only the rank
    // is taken over; the rest of the setup is dropped.
    info = VehicleOf(FactorySetup(kStandsIn, setup.rank));
    info.StdVehicleID = setup.vehicle;
    return info;
  }
  const FightShares shares = SharesOf(setup);
  const auto props = FightProps(shares);
  info.props.assign(props.begin(), props.end());
  // There is no fallback here: the props of a vehicle with a row must contain its hit points.
  info.HP = std::uint32_t(FindProp(info.props, VehicleProp::HitPoints).value());
  AddSkills(setup, info.skills);
  AddGranted(shares, info.skills);
  for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>())
    if (GoesToBattle(equip)) info.weapons.push_back(WeaponOf(equip, shares, int(info.HP)));
  // Lowest slot first; MayUse in WeaponRules.cpp takes the front one as a racer's first weapon.
  std::ranges::sort(info.weapons, {}, &PROTO_ARENA_LOGIC::TWEAPON_INFO::index);
  return info;
}

float StrengthOf(const VehicleInfo& vehicle) {
  // The root keeps the scale linear: 1000 hit points and 90 damage give 300, and twice as much of
  // both gives 600, not 1200.
  return std::sqrt(float(vehicle.HP) * DamageInTurn(vehicle.StdVehicleID, vehicle.weapons));
}

}  // namespace localserver
