#include "rules/garage/VehicleReturns.h"

#include "rules/economy/ItemSums.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

Items VehicleReturns(std::uint32_t vehicle, int rank, std::span<const PROTO_VEHICLE::stBasePart> parts, bool breaks) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  if (!row) return {};
  Items returns;  // all that was paid
  const int first = breaks ? 0 : 1;
  for (int at = first; at < rank; ++at) AddTo(returns, PriceOf(VehicleRankUpCost(*row, at)));
  for (const PROTO_VEHICLE::stBasePart& part : parts)
    if (const auto* fightPart = GetMetaData<StdFightparts>(part.PartStdID))
      for (int at = first; at < int(part.Rank); ++at) AddTo(returns, PriceOf(PartRankUpCost(*fightPart, at)));
  const float money = breaks ? row->beback_money_ratio : row->recycle_money_ratio;
  const float stuff = breaks ? row->beback_stuff_ratio : row->recycle_stuff_ratio;
  for (ItemCount& one : returns)
    one.count = one.count * std::int64_t(CurrencyOf(GetMetaData<StdItem>(one.id)) ? money : stuff) / kWholeShare;
  std::erase_if(returns, [](const ItemCount& one) { return one.count <= 0; });
  return returns;
}
