#include "state/garage/vehicles/VehicleBasePart.h"

#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

// A part can be raised to one rank above the vehicle's. Some servers list vehicles with their first rank before the
// player owns them: their parts only reach that one.
bool VehicleBasePart::CanRise(const AVehicle& vehicle) const {
  const int reached = vehicle.IsOwn() ? vehicle.CurRank : std::max(vehicle.CurRank - 1, 0);
  return ProtoBasePart && CurPartRank < ProtoBasePart->rank_max && CurPartRank <= reached;
}

bool VehicleBasePart::PartLevIsUpgrade(const AVehicle& vehicle) const {
  return CanRise(vehicle) && MayBeRaised(vehicle) &&
         ItemManager::CanPay(PriceOf(PartRankUpCost(*ProtoBasePart, CurPartRank)));
}

bool VehicleBasePart::CurPartIsneedItem(const AVehicle& vehicle, std::uint32_t itemId) const {
  if (!CanRise(vehicle)) return false;
  for (const ItemCount& item : ItemManager::GetExPendsByExpendIdEx(PartRankUpCost(*ProtoBasePart, CurPartRank)))
    if (item.id == itemId) return ItemManager::GetItemCountOnly(itemId) < item.count;
  return false;
}
