/*
 * Tells which skill places a weapon has, what is in them, what a pool can give and what work on
 * them costs. PlacesOf turns the numbered columns of StdEquipSkill into Place values that carry
 * formula ids, and PriceOfWork resolves these later. Prices that don't depend on the place alone
 * are read from the weapon again.
 */
#include "rules/garage/EquipSkills.h"

#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

namespace EquipSkills {

std::vector<Place> PlacesOf(const Equip& equip) {
  constexpr std::uint32_t kMost = 5;
  std::vector<Place> places;
  const auto* row = GetMetaData<StdEquipSkill>(equip.EquipStdID);
  for (std::uint32_t number = 0; row && number < kMost; ++number) {
    // Columns count from 1 and places from 0, so number 0 reads Skillpool1. A place without a pool
    // is left out, so an index into the result need not equal the number.
    const auto cell = [&](const char* column) { return row->GetIntProperty(column + std::to_string(number + 1)); };
    if (const int pool = cell("Skillpool"))
      places.push_back({number, pool, cell("unlockrank"), cell("unlocklv"), cell("Skillunlock"), cell("Skillrandom"),
                        cell("protectSkillrandom"), cell("Skilllv")});
  }
  return places;
}

const Skill* SkillIn(const Equip& equip, std::uint32_t place) {
  // A record with EquipSkillStdID 0 counts as an empty place.
  const auto found = std::ranges::find_if(
      equip.Equipskill, [place](const Skill& one) { return one.EquipSkillSlot == place && one.EquipSkillStdID; });
  return found == equip.Equipskill.end() ? nullptr : &*found;
}

bool Has(const Equip& equip, std::uint32_t skill) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // The passive skill belongs to the weapon's row and has no record in Equipskill, so it is
  // checked apart.
  return (row && std::uint32_t(row->passive_skill1) == skill) ||
         std::ranges::count(equip.Equipskill, skill, &Skill::EquipSkillStdID);
}

int HighestLevel(const Skill& skill) {
  const auto* row = GetMetaData<StdScience>(skill.EquipSkillStdID);
  return row ? std::max(row->max_level, 1) : 1;
}

std::vector<std::uint32_t> PoolOf(int pool) {
  std::vector<std::uint32_t> skills;
  for (const StdEquipSkillPool& row : GetMetaDataMap<StdEquipSkillPool>())
    if (row.Skillpool == pool) skills.push_back(std::uint32_t(row.Skillid));
  return skills;
}

std::optional<Items> PriceOfWork(const Equip& equip, const Place& place, Work work) {
  const Skill* skill = SkillIn(equip, place.number);
  const auto* row = GetMetaData<StdEquipSkill>(equip.EquipStdID);
  switch (work) {
    case Work::Open: return PriceOf(place.open);
    case Work::Change: return PriceOf(place.change);
    case Work::ProtectedChange: return PriceOf(place.protectedChange);
    // Raising is priced by the present level of the skill, so an empty place has no price.
    case Work::Raise: return skill ? PriceOf(SkillLevelUpCost(place.raise, int(skill->EquipSkillLevel))) : std::nullopt;
    // Taking over is priced for the whole weapon, and the place isn't used.
    case Work::TakeOver: return row ? PriceOf(row->SkillTransfer) : std::nullopt;
  }
  return std::nullopt;
}

}  // namespace EquipSkills
