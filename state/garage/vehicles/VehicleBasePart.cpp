#include "state/garage/vehicles/VehicleBasePart.h"

#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/ids.h"
#include "tables/rows_vehicle.h"

// A part can be raised to one rank above the vehicle's.
bool VehicleBasePart::CanRise(const AVehicle& vehicle) const {
  return ProtoBasePart && CurPartRank < ProtoBasePart->rank_max && CurPartRank <= vehicle.CurRank;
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
