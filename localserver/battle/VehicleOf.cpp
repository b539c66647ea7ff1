#include "localserver/battle/VehicleOf.h"

#include "battle/rules/WeaponValues.h"
#include "localserver/battle/Plates.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

using PROTO_ARENA_LOGIC::TProp;

namespace {

constexpr std::uint32_t kTurretSpeed = 182, kMass = 398;  // emBattleProp

// Four numbers each: which one, its basic value, a share, and what is added.
void AddProps(const StdFightProp* row, auto& props) {
  if (!row) return;
  for (std::span<const std::int32_t> rest = row->propList; rest.size() >= 4 && rest[0]; rest = rest.subspan(4))
    props.push_back({.prop_id = std::uint32_t(rest[0]),
                     .prop_value = std::int32_t(rest[3] + std::int64_t(rest[1]) * (rest[2] + 1))});
}

void AddUnlessThere(auto& props, std::uint32_t id, int value) {
  if (std::ranges::find(props, id, &TProp::prop_id) == props.end()) props.push_back({.prop_id = id, .prop_value = value});
}

// The abilities that it has at this rank, ready for use.
void AddSkills(std::uint32_t vehicle, int rank, auto& skills) {
  constexpr std::uint32_t kFirst = 101;  // the weapons have the numbers of their slots
  const auto* row = GetMetaData<StdVehicleSkill>(vehicle);
  if (!row) return;
  const std::pair<int, int> granted[] = {{row->Skill1, row->Skillstage1}, {row->Skill2, row->Skillstage2},
                                         {row->Skill3, row->Skillstage3}, {row->Skill4, row->Skillstage4}};
  for (std::uint32_t id = kFirst; const auto& [skill, from] : granted) {
    const auto* science = GetMetaData<StdScience>(skill);
    if (!science || rank < from) continue;
    const int wait = int(science->cd_par1);
    skills.push_back({.instID = id++, .stdID = std::uint32_t(skill), .level = 1, .escapeTime = wait, .coolDownTime = std::uint32_t(wait), .type = 1});
  }
}

// What a weapon brings after so many hits with it.
void AddCounted(std::int64_t science, auto& skills) {
  constexpr std::uint32_t kFirst = 201, kCountsHits = 2;
  const auto* row = GetMetaData<StdScience>(science);
  if (!row || row->CountValue == 0 || std::ranges::find(skills, std::uint32_t(science), &PROTO_ARENA_LOGIC::TSkill::stdID) != skills.end()) return;
  skills.push_back({.instID = kFirst + std::uint32_t(skills.size()), .stdID = std::uint32_t(science), .level = 1, .type = kCountsHits});
}

}  // namespace

VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank) {
  VehicleInfo info{.StdVehicleID = stdVehicle, .UseEquipPaintStyle = true, .UsePaintTheme = true};
  const auto* row = GetMetaData<StdVehicle>(stdVehicle);
  if (!row) row = GetMetaData<StdVehicle>(110024);  // stands in for every vehicle without a row
  if (!row) return info;
  AddProps(GetMetaData<StdFightProp>(VehicleProps(*row, rank)), info.props);
  AddUnlessThere(info.props, kMaxHp, int(row->max_hp));
  AddUnlessThere(info.props, kTurretSpeed, int(row->fire_rotate_speed * 1000));
  AddUnlessThere(info.props, kMass, int(row->max_hp / 225));  // without it nobody pushes anybody
  info.HP = std::uint32_t(std::ranges::find(info.props, kMaxHp, &TProp::prop_id)->prop_value);
  AddSkills(stdVehicle, rank, info.skills);
  for (int slot = 1; slot <= 14; ++slot) {
    const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(row->id, slot));
    const auto* equip = place ? GetMetaData<StdEquip>(place->init_weapon_id) : nullptr;
    if (!equip || place->equip_weapontype == int(EVehicleEquipmentType::Equipment_Bullet)) continue;  // stands in the hall alone
    PROTO_ARENA_LOGIC::TWEAPON_INFO weapon{.index = std::uint32_t(slot),
                                           .slot = std::uint32_t(slot),
                                           .stdid = std::uint32_t(equip->equip_id),
                                           .rank = std::uint32_t(place->init_weapon_rank),
                                           .level = std::uint32_t(place->init_weapon_level)};
    if (IsPlate(place->equip_weapontype)) {
      weapon.HP = std::uint32_t(PlateHp(int(info.HP)));
      info.weapons.push_back(std::move(weapon));
      continue;
    }
    for (const TProp& prop :
         WeaponServerProps(EVehicleEquipmentType(place->equip_weapontype), TableWeaponValues(*equip, *place, row)))
      weapon.props.push_back(prop);
    info.weapons.push_back(std::move(weapon));
    AddCounted(equip->passive_skill1, info.skills);
  }
  return info;
}

}  // namespace localserver
