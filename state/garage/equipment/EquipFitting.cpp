#include "state/garage/equipment/EquipManager.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The weapons that the player has mounted on the vehicle.
void EquipFitting(const AVehicle&, VehicleSetup& setup) {
  for (PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>())
    if (const auto* own = EquipManager::Ins().GetEquipDataByEquipSlotId(equip.EquipSlotStdID)) equip = *own;
}
