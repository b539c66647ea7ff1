/*
 * Estimates damage per second from the values of weapons. DamageByKind adds up each kind over a
 * whole cycle of firing and reloading; DamageASecond takes the largest of these sums and
 * DamageInTurn their total, so both leave out the same weapons.
 */
#include "rules/battle/Firepower.h"

#include "rules/battle/WeaponValues.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <cstdint>
#include <map>

int ShellsOf(const StdEquip& equip, const StdEquipSlot* place) {
  // '|' separates the models of a place: two of them mean three models, and with a tube_count of 2
  // that makes 6 shells. A tube_count of 0 counts as one barrel.
  const int models = place ? 1 + int(std::ranges::count(place->equip_slot, '|')) : 1;
  return models * std::max(1, int(equip.tube_count));
}

// Of each kind of weapon, by StdEquipSlot::equip_weapontype.
static std::map<std::int64_t, float> DamageByKind(std::uint32_t stdVehicle,
                                                  std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons) {
  std::map<std::int64_t, float> kinds;
  for (const auto& weapon : weapons) {
    const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
    if (!equip || equip->Type == int(EVehicleEquipmentType::Equipment_Mine)) continue;
    const WeaponValues gun = ValuesOf(stdVehicle, weapon);
    // A cycle is the reload plus the pauses between shells, one fewer than there are shells: 5
    // shells 0.5 seconds apart and a reload of 10 take 12 seconds.
    const float seconds = gun.CachedTotolReloadCD + gun.CachedPreFireCD * float(gun.BulletCount - 1);
    const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(stdVehicle, int(weapon.index)));
    // Weapons without a cycle time are left out, as they would divide by zero. Without a place,
    // the weapon's own type serves as its kind.
    if (seconds > 0)
      kinds[place ? std::int64_t(place->equip_weapontype) : std::int64_t(equip->Type)] +=
          float(gun.Damage * gun.BulletCount * ShellsOf(*equip, place)) / seconds;
  }
  return kinds;
}

float DamageASecond(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons) {
  float best = 0;
  for (const auto& [kind, damage] : DamageByKind(stdVehicle, weapons)) best = std::max(best, damage);
  return best;
}

float DamageInTurn(std::uint32_t stdVehicle, std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons) {
  float sum = 0;
  for (const auto& [kind, damage] : DamageByKind(stdVehicle, weapons)) sum += damage;
  return sum;
}
