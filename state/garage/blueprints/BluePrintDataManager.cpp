/*
 * Looks up the player's levels in the lists that the server messages fill, and combines them with
 * table rows and the player's items to tell what can be upgraded. A blueprint or skill that isn't
 * in its list counts as level 0, so its price is asked for from there. The red marks are built on
 * CanUpgrade for blueprints and leave class skills out.
 */
#include "state/garage/blueprints/BluePrintDataManager.h"

#include "state/garage/items/ItemManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <utility>

int BluePrintDataManager::GetBluePrintLevel(std::int64_t print) const {
  const auto found = std::ranges::find(BluePrintData, std::uint32_t(print), &BluePrints::Print::stdID);
  // The level is capped by the table row: with a maximum of 10, a stored level of 12 counts as 10.
  // Without a row it is 0, even if the server sent a level.
  const auto* row = found == BluePrintData.end() ? nullptr : GetMetaData<StdBluePrint>(print);
  return row ? std::min(int(found->level), BluePrints::BluePrintMaxLevel(*row)) : 0;
}
int BluePrintDataManager::GetSkillLevel(std::int64_t skill) const {
  const auto found = std::ranges::find(BluePrintSkillData, std::uint32_t(skill), &BluePrints::ClassSkill::stdID);
  return found == BluePrintSkillData.end() ? 0 : int(found->skillLevel);
}
std::uint32_t BluePrintDataManager::BluePrintValue(int vehicleType) const {
  const auto found = mValues.find(vehicleType);
  return found == mValues.end() ? 0 : found->second;
}

bool BluePrintDataManager::CanUpgrade(const StdBluePrint& print) const {
  return ItemManager::CanPay(BluePrints::UpgradePrice(print, GetBluePrintLevel(print.ID)));
}
bool BluePrintDataManager::CanUpgrade(const StdBluePrintSkill& skill) const {
  // The value for the vehicle type only has to reach ConsumeValue; the items are checked
  // separately. The comparison stays correct if one side is signed and the other isn't.
  return std::cmp_greater_equal(BluePrintValue(int(skill.VehicleType)), skill.ConsumeValue) &&
         ItemManager::CanPay(BluePrints::SkillPrice(skill, GetSkillLevel(skill.ID)));
}

bool BluePrintDataManager::ShowBluePrintRed(int vehicleType) const {
  const auto prints = BluePrints::BluePrintsOf(vehicleType);
  return std::ranges::any_of(prints, [this](const StdBluePrint* print) { return CanUpgrade(*print); });
}
bool BluePrintDataManager::ShowBluePrintRed() const {
  // These are the same four vehicle types for which TakeValues stores a value.
  return std::ranges::any_of(std::array{1, 3, 2, 8}, [this](int type) { return ShowBluePrintRed(type); });
}
