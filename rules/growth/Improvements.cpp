/*
 * Translates words and properties into entries of FightShares. Rows and skills go through
 * AddValue, which sends words to Improve, where a share is spread over all their properties, and
 * adds other values as they are. Both ways also pass the unrounded value to AddWord.
 */
#include "rules/growth/Improvements.h"

#include "rules/battle/BattleProps.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>
#include <string>

namespace {

// A machine gun's shot takes so few whole points that small shares of them would come to nothing. It reloads faster
// instead: by more, since it fires for a third of the time.
constexpr std::uint32_t kMachineGunDamage = WeaponProp::Damage[2], kMachineGunReload = WeaponProp::ReloadTime[2];

// A word and the properties that it stands for. Searches stop at the first entry with the word, so
// a second one for it would have no effect.
struct Improvement {
  std::uint32_t word;
  std::vector<std::uint32_t> properties;
  int way = 1;  // -1: lower is better
};

// The numbers that all types of weapons have for these properties.
std::vector<std::uint32_t> All(std::initializer_list<WeaponProp::Ids> properties) {
  std::vector<std::uint32_t> all;
  // An id of 0 marks a type of weapon without this property.
  for (const WeaponProp::Ids& ids : properties)
    std::ranges::copy_if(ids, std::back_inserter(all), [](std::uint32_t id) { return id != 0; });
  return all;
}

const std::vector<Improvement>& Improvements() {
  using V = VehicleProp;
  using W = WeaponProp;
  // Built on first use and kept until the program ends, which PropertiesOf needs, since it hands
  // out spans into these entries.
  static const std::vector<Improvement> all = {
      {PropWord::Sight, {V::Sight}},
      {PropWord::HitPoints, {V::HitPoints}},
      {PropWord::TurretSpeed,
       {V::TurretSpeed, W::CannonTurretSpeed, W::GunTurretSpeed, W::MissileTurretSpeed, W::RocketTurretSpeed}},
      {PropWord::Damage, All({W::Damage})},
      {PropWord::Speed, {V::Speed, V::BackwardSpeed, V::SidewaysSpeed}},
      {PropWord::TurningSpeed, {V::TurningSpeed}},
      {PropWord::Armour, {V::FrontArmour, V::SideArmour, V::RearArmour}},
      {PropWord::ReloadTime, All({W::ReloadTime}), -1},
      {PropWord::ShellSpeed, All({W::ShellSpeed})},
      {PropWord::Range, All({W::Range})},
      {PropWord::CircleByFiring, All({W::CircleByFiring}), -1},
      {PropWord::CircleByMoving, All({W::CircleByDriving, W::CircleByTurning}), -1},
      {PropWord::MineRadius, All({W::TriggerRadius})},
  };
  return all;
}

}  // namespace

std::span<const std::uint32_t> PropertiesOf(std::uint32_t word) {
  const auto known = std::ranges::find(Improvements(), word, &Improvement::word);
  if (known == Improvements().end()) return {};
  return known->properties;
}

void Improve(FightShares& shares, PropertySource from, std::uint32_t word, double tenThousandths, int slot) {
  shares.AddWord(from, word, tenThousandths);
  // Shares are whole numbers, so fractions are rounded here, halves away from zero: 12.5 becomes
  // 13.
  const auto share = std::int32_t(std::lround(tenThousandths));
  const auto known = std::ranges::find(Improvements(), word, &Improvement::word);
  if (known == Improvements().end()) return shares.AddShare(from, word, share, slot);
  // A share of 1000 adds 1000 where higher is better and -1000 to reload times. For a machine
  // gun's damage it adds -1000 * 3 / 2 = -1500 to the reload time instead, and the damage itself
  // stays as it is.
  for (const std::uint32_t property : known->properties)
    if (property == kMachineGunDamage)
      shares.AddShare(from, kMachineGunReload, -share * 3 / 2, slot);
    else
      shares.AddShare(from, property, known->way * share, slot);
}

void AddValue(FightShares& shares, PropertySource from, std::uint32_t id, double value, int slot) {
  // Improve calls AddWord itself, so this has to return before the call below, or the value would
  // be noted twice.
  if (!PropertiesOf(id).empty()) return Improve(shares, from, id, value, slot);
  shares.AddWord(from, id, value);
  shares.Add(from, id, value, slot);
}

void ImproveByRow(FightShares& shares, PropertySource from, std::int64_t props, std::int64_t convert) {
  for (const FightShare& one : ExactRow(props, convert)) AddValue(shares, from, one.id, one.value);
}

void ImproveBySkill(FightShares& shares, PropertySource from, const StdScience& skill, int level) {
  const double value = ScienceValues::GetPropertyValue(skill, level);
  // Reads propid1, propid2 and so on until one is 0, so a gap hides those after it. All of them
  // get the same value.
  for (int i = 1; const int property = skill.GetIntProperty("propid" + std::to_string(i)); ++i)
    AddValue(shares, from, std::uint32_t(property), value);
}
