#include "rules/battle/Firepower.h"

#include "rules/battle/WeaponValues.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>

int ShellsOf(const StdEquip& equip, const StdEquipSlot* place) {
  const int models = place ? 1 + int(std::ranges::count(place->equip_slot, '|')) : 1;
  return models * std::max(1, int(equip.tube_count));
}

float DamageASecond(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons) {
  float sum = 0;
  for (const auto& weapon : weapons) {
    const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
    if (!equip || equip->Type == int(EVehicleEquipmentType::Equipment_Mine)) continue;
    const WeaponValues gun = ValuesOf(stdVehicle, weapon);
    const float seconds = gun.CachedTotolReloadCD + gun.CachedPreFireCD * float(gun.BulletCount - 1);
    const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(stdVehicle, int(weapon.index)));
    if (seconds > 0) sum += float(gun.Damage * gun.BulletCount * ShellsOf(*equip, place)) / seconds;
  }
  return sum;
}
