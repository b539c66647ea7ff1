/*
 * Computes refunds in one of two ways: from recipe lists, if the vehicle's row asks for them, or
 * by adding up the prices of all ranks passed and then taking a share. Abilities are priced level
 * by level, and returned in full when a vehicle is converted.
 */
#include "rules/garage/VehicleReturns.h"

#include "rules/economy/ItemSums.h"
#include "rules/garage/VehicleAbilities.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

// Adds the price of the ability's upgrades.
static void AddAbility(const PROTO_VEHICLE::stRemouldSkill& raised, Items& sum) {
  const auto all = VehicleAbilities::Of(raised.VehicleStdID);
  const auto ability = std::ranges::find(all, std::int32_t(raised.SkillID), &ProtoVehicleSkill::SkillID);
  const auto* row = GetMetaData<StdScience>(raised.SkillID);
  // Levels above the skill's maximum return nothing, and neither does a skill without a row.
  const std::int64_t levels = row ? std::min<std::int64_t>(raised.SkillLV, row->max_level) : 0;
  // Each price is for leaving a level, so an ability at level 3 returns those of levels 1 and 2.
  // One that its vehicle doesn't list returns nothing.
  for (int level = 1; ability != all.end() && level < levels; ++level)
    AddTo(sum, PriceOf(SkillLevelUpCost(ability->SkillLevUpformula, level)));
}

Items AbilityReturns(std::span<const PROTO_VEHICLE::stRemouldSkill> abilities, std::int64_t becomes) {
  const auto kept = VehicleAbilities::Of(becomes);
  Items returns;
  // Compared by skill alone: an ability that the new vehicle also has returns nothing, whatever
  // its level.
  for (const PROTO_VEHICLE::stRemouldSkill& one : abilities)
    if (!std::ranges::count(kept, std::int32_t(one.SkillID), &ProtoVehicleSkill::SkillID)) AddAbility(one, returns);
  return returns;
}

// From the lists of StdBreak or StdRecycle.
static Items ListedReturns(const VehicleSetup& vehicle, const StdVehicle& row, bool breaks) {
  Items returns;
  const int rank = int(vehicle.rank), money = int(row.beback_money_ratio), stuff = int(row.beback_stuff_ratio);
  const auto add = [&](std::int64_t broken, std::int64_t recycled) {
    // Pointers to the two row types have no common type of their own, so one is cast to the base
    // for the expression to compile.
    const auto* list =
        breaks ? static_cast<const MetaDataBase*>(GetMetaData<StdBreak>(broken)) : GetMetaData<StdRecycle>(recycled);
    AddTo(returns, ReturnsOf(list, 1, money, stuff));
  };
  add(VehicleBreak(row, rank), VehicleRecycle(row, rank));
  // Parts have ranks of their own, so each adds the list for its rank and not for the vehicle's.
  for (const PROTO_VEHICLE::stBasePart& part : vehicle.All<PROTO_VEHICLE::stBasePart>())
    if (const auto* fightPart = GetMetaData<StdFightparts>(part.PartStdID))
      add(PartBreak(*fightPart, int(part.Rank)), PartRecycle(*fightPart, int(part.Rank)));
  return returns;
}

Items VehicleReturns(const VehicleSetup& vehicle, bool breaks) {
  const auto* row = GetMetaData<StdVehicle>(vehicle.vehicle);
  if (!row) return {};
  if (breaks ? row->break_vehicle_recipe : row->recycle_vehicle_recipe) return ListedReturns(vehicle, *row, breaks);
  Items returns;  // all prices that were paid
  // Step 0 is the research, which only breaking up refunds: a vehicle of rank 4 returns steps 0 to
  // 3 when it is broken up, otherwise 1 to 3.
  const int first = breaks ? 0 : 1;
  for (int at = first; at < std::min<std::int64_t>(vehicle.rank, row->rank_max); ++at)
    AddTo(returns, PriceOf(VehicleRankUpCost(*row, at)));
  if (breaks)
    for (const PROTO_VEHICLE::stRemouldSkill& raised : vehicle.All<PROTO_VEHICLE::stRemouldSkill>())
      AddAbility(raised, returns);
  for (const PROTO_VEHICLE::stBasePart& part : vehicle.All<PROTO_VEHICLE::stBasePart>())
    if (const auto* fightPart = GetMetaData<StdFightparts>(part.PartStdID))
      for (int at = first; at < std::min<std::int64_t>(part.Rank, fightPart->rank_max); ++at)
        AddTo(returns, PriceOf(PartRankUpCost(*fightPart, at)));
  const float money = breaks ? row->beback_money_ratio : row->recycle_money_ratio;
  const float stuff = breaks ? row->beback_stuff_ratio : row->recycle_stuff_ratio;
  // Currencies and other items have separate shares. Multiplies before it divides, as integer
  // division drops the rest: 15 at a share of 5000 are 7.
  for (ItemCount& one : returns)
    one.count = one.count * std::int64_t(CurrencyOf(GetMetaData<StdItem>(one.id)) ? money : stuff) / kWholeShare;
  // A count of 1 at a share of 5000 has become 0, and such entries are no refund.
  std::erase_if(returns, [](const ItemCount& one) { return one.count <= 0; });
  return returns;
}
