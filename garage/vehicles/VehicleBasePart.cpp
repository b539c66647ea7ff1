/*
 * Decides whether a part can take its next rank and what is still missing for it. The two
 * questions about the price ask CanRise first, which also guarantees them a row to read the price
 * from.
 */
#include "garage/vehicles/VehicleBasePart.h"

#include "core/state/GlobalDatas.h"
#include "garage/items/ItemManager.h"
#include "garage/vehicles/AVehicle.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

// A part may reach the vehicle's rank; that of an owned vehicle may pass it by one.
bool VehicleBasePart::CanRise(const AVehicle& vehicle) const {
  return ProtoBasePart && CurPartRank < ProtoBasePart->rank_max && CurPartRank <= vehicle.CurRank;
}

bool VehicleBasePart::PartLevIsUpgrade(const AVehicle& vehicle) const {
  // A vehicle with a rank that isn't owned doesn't get the extra step: at rank 3 its parts stop at
  // 3. Rank 0 is exempt, or parts of rank 0 could never start.
  if (!CanRise(vehicle) || (vehicle.CurRank != 0 && !vehicle.IsOwn() && CurPartRank == vehicle.CurRank)) return false;
  const ExPendItemData cost = ItemManager::GetExPendsByExpendId(PartRankUpCost(*ProtoBasePart, CurPartRank));
  return GlobalDatas::Datas().JudgeCurrencyenough(cost.CurrencyNum, cost.CurrencyT, false) &&
         std::ranges::all_of(cost.ExPendItemList, [](const auto& item) {
           return ItemManager::GetItemCount(item->ItemStdID()) >= item->mItem.Num;
         });
}

bool VehicleBasePart::CurPartIsneedItem(const AVehicle& vehicle, std::uint32_t itemId) const {
  if (!CanRise(vehicle)) return false;
  for (const ItemCount& item : ItemManager::GetExPendsByExpendIdEx(PartRankUpCost(*ProtoBasePart, CurPartRank)))
    if (item.id == itemId) return ItemManager::GetItemCountOnly(itemId) < item.count;
  return false;
}
