/*
 * Works out what a vehicle's next rank takes, by collecting the ranks that its parts lack and one
 * common price, and what a vehicle costs in gold.
 */
#include "rules/garage/RankUp.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

RankUp NextRankOf(std::uint32_t vehicle, int rank, std::span<const PROTO_VEHICLE::stBasePart> parts) {
  constexpr int kParts = 4;
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  if (!row || rank >= row->rank_max) return {};
  RankUp next{.price = PriceOf(VehicleRankUpCost(*row, rank))};
  for (int number = 1; number <= kParts; ++number) {
    const auto* part = GetMetaData<StdFightparts>(VehiclePart(row->id, number));
    if (!part) continue;
    const auto own = std::ranges::find(parts, std::uint32_t(part->id), &PROTO_VEHICLE::stBasePart::PartStdID);
    // A part that isn't owned starts at 0 for research, otherwise at 1. The vehicle's own rank is
    // included: a part of rank 2 on a vehicle of rank 3 is listed twice, for 2 and 3.
    for (std::int64_t due = own == parts.end() ? std::min(rank, 1) : own->Rank; due <= rank; ++due) {
      next.parts.push_back(std::uint32_t(part->id));
      const auto price = PriceOf(PartRankUpCost(*part, int(due)));
      // One missing price empties the total for good, which also keeps the next line from reading
      // an empty price.
      if (!price) next.price.reset();
      if (next.price) next.price->insert(next.price->end(), price->begin(), price->end());
    }
  }
  if (next.price) next.price = Summed(*next.price);
  return next;
}

std::optional<Items> GoldPriceOf(const StdVehicle& vehicle, std::uint32_t discount) {
  if (vehicle.gold_price <= 0) return std::nullopt;
  // Multiplied in 64 bits before dividing: 500 with 8000 left to pay is 400.
  const std::int64_t price = std::int64_t(vehicle.gold_price) * (discount ? discount : kWholeShare) / kWholeShare;
  return Items{{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), price}};
}
