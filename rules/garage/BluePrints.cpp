/*
 * Finds the blueprints and the skill for a type of vehicle, and works out their highest levels,
 * prices and value. The highest levels come from StdScience; a missing row there counts as 0, so
 * nothing can be upgraded. Both price functions take the level that the player has now, and return
 * nullopt when there is no further one.
 */
#include "rules/garage/BluePrints.h"

#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <string>

namespace {

int HighestOf(std::int64_t science) {
  const auto* row = GetMetaData<StdScience>(science);
  return row ? int(row->max_level) : 0;
}

}  // namespace

std::vector<const StdBluePrint*> BluePrints::BluePrintsOf(int vehicleType) {
  std::vector<const StdBluePrint*> prints;
  for (const StdBluePrint& row : GetMetaDataMap<StdBluePrint>())
    if (row.VehicleType == vehicleType) prints.push_back(&row);
  std::ranges::sort(prints, {}, [](const StdBluePrint* row) { return row->ID; });
  return prints;
}

const StdBluePrintSkill* BluePrints::SkillOfClass(int vehicleType) {
  const StdBluePrintSkill* last = nullptr;
  // The row with the highest ID wins, wherever it is in the table.
  for (const StdBluePrintSkill& row : GetMetaDataMap<StdBluePrintSkill>())
    if (row.VehicleType == vehicleType && (!last || row.ID > last->ID)) last = &row;
  return last;
}

int BluePrints::BluePrintMaxLevel(const StdBluePrint& print) { return HighestOf(print.StdScienceid); }
int BluePrints::SkillMaxLevel(const StdBluePrintSkill& skill) { return HighestOf(skill.SkillID); }

std::optional<Items> BluePrints::UpgradePrice(const StdBluePrint& print, int level) {
  const auto* row = GetMetaData<StdBluePrintUpgrade>(BluePrintKey(print.ID, level));
  // The braces mean nullopt, no upgrade at all, unlike the empty list that a row without costs
  // gives below.
  if (!row || level >= BluePrintMaxLevel(print)) return {};
  Items price;
  if (row->CurrencyType1 > 0 && row->CurrencyNumber1 > 0)
    price.push_back({MoneyItem(std::uint32_t(row->CurrencyType1)), row->CurrencyNumber1});
  for (const ItemCount& one : ReadPairs(*row, "ConsumeItem{}", "number{}", PairRule::StopAtEmptyId))
    if (one.count > 0) price.push_back(one);
  return price;
}

std::uint32_t BluePrints::BluePrintValue(int vehicleType, std::span<const Print> prints) {
  std::uint32_t value = 0;
  for (const Print& one : prints) {
    const auto* print = GetMetaData<StdBluePrint>(one.stdID);
    // Blueprints for other vehicles add nothing, so the caller can pass all that the player has.
    if (!print || print->VehicleType != vehicleType) continue;
    const auto levels = std::min<std::int64_t>(one.level, BluePrintMaxLevel(*print));
    // Adds up the upgrades already made, each under the level it started from: a blueprint of
    // level 3 counts rows 0, 1 and 2. Levels without a row add nothing.
    for (int level = 0; level < levels; ++level)
      if (const auto* row = GetMetaData<StdBluePrintUpgrade>(BluePrintKey(print->ID, level)))
        value += std::uint32_t(row->IncreasePrice);
  }
  return value;
}

std::optional<Items> BluePrints::SkillPrice(const StdBluePrintSkill& skill, int level) {
  if (level >= SkillMaxLevel(skill)) return {};
  // Columns count from 1, so going from level 0 to 1 is paid with ConsumeItem1 and number1.
  const std::string number = std::to_string(level + 1);
  const int item = skill.GetIntProperty("ConsumeItem" + number), count = skill.GetIntProperty("number" + number);
  // An incomplete pair gives an empty price, not a refusal.
  return item > 0 && count > 0 ? Items{{item, count}} : Items();
}
