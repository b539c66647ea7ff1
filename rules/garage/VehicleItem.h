#pragma once

#include "rules/economy/ItemKind.h"
#include "rules/economy/Prices.h"
#include "tables/store.h"

#include <cstdint>
#include <utility>

// How long an item gives its vehicle: so many seconds, or for so many battles. Neither: for good.
struct VehicleTrial {
  std::int32_t seconds = 0, battles = 0;
};
inline VehicleTrial TrialOf(const StdItem& item) {
  constexpr int kByBattles = 1;
  if (item.item_to_param3 > kByBattles) return {.seconds = item.item_to_param3};
  return {.battles = item.item_to_param3 == kByBattles && item.item_to_param4 > 1 ? item.item_to_param4 : 0};
}

// What owners of the vehicle get instead of driving it for a while.
inline ItemCount LoanReturns() { return {MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), 2000}; }

// The item that gives this vehicle for good; 0: there is none.
inline std::uint32_t VehicleItem(std::uint32_t vehicle) {
  for (const StdItem& item : GetMetaDataMap<StdItem>())
    if (TurnsInto(&item, PROTO_ITEMPACK::ItemType_Vehicle) && std::cmp_equal(item.item_to_param2, vehicle))
      if (const auto [seconds, battles] = TrialOf(item); !seconds && !battles) return std::uint32_t(item.id);
  return 0;
}
