/*
 * Both functions follow an item to the equipment or vehicle row that it turns into, and fall back
 * on 0 or the item's own field when there is none.
 */
#include "rules/economy/ItemClass.h"

#include "rules/economy/ItemKind.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

using namespace PROTO_ITEMPACK;

namespace {

const StdEquip* WeaponIn(const StdItem& item) {
  return TurnsInto(&item, ItemType_Equip) ? GetMetaData<StdEquip>(item.item_to_param2) : nullptr;
}

}  // namespace

int VehicleClassOf(const StdItem& item) {
  // The item's own class wins here, whereas WeaponKindOf asks the weapon first.
  if (item.warship_type > 0) return item.warship_type;
  if (const StdEquip* weapon = WeaponIn(item)) return weapon->VehicleType1;
  const auto* vehicle = TurnsInto(&item, ItemType_Vehicle) ? GetMetaData<StdVehicle>(item.item_to_param2) : nullptr;
  return vehicle ? int(vehicle->type) : 0;
}

int WeaponKindOf(const StdItem& item) {
  const StdEquip* weapon = WeaponIn(item);
  return weapon ? weapon->Type : item.weapon_type;
}
