#include "battle/rules/VehicleSetup.h"
#include "battle/rules/WeaponValues.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

// What is mounted, by its rank and level.
void EquipGrowth(const VehicleSetup& setup, FightShares& shares) {
  constexpr std::uint32_t kTurretSpeed = 182;  // the vehicle's, whatever it fires
  const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
  for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
    const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
    const auto* place = GetMetaData<StdEquipSlot>(equip.EquipSlotStdID);
    if (!row || !place) continue;
    const int slot = int(place->id % 100);
    using enum EVehicleEquipmentType;
    if (row->Type == int(Equipment_Bullet) || row->Type > int(Equipment_Artillery)) {  // ammunition, fire control: for all weapons
      shares.AddRow(PropertySource::S_Vehicle, EquipProps(*row, int(equip.Rank), int(equip.Level)), row->fightconvertid);
      continue;
    }
    shares.OwnRow(EquipProps(*row, int(equip.Rank), int(equip.Level)), row->fightconvertid, slot);
    // How it turns and scatters is told by its place.
    for (const auto& prop : WeaponServerProps(EVehicleEquipmentType(row->Type), TableWeaponValues(*row, *place, vehicle)))
      if (prop.prop_id != kTurretSpeed && !shares.Owns(prop.prop_id, slot)) shares.Own(prop.prop_id, prop.prop_value, slot);
    const bool plate = row->Type >= int(Equipment_ArmorFront) && row->Type <= int(Equipment_ArmorBack);
    if (!plate) shares.Grant(std::uint32_t(row->passive_skill1));  // plates have theirs each for itself
  }
}
