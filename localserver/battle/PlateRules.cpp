// Armour plates: each protects one side of the hull until it is shot off, and is repaired when the vehicle respawns.
#include "localserver/battle/Plates.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/PlateHp.h"
#include "rules/garage/EquipRules.h"
#include "tables/enums.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;
using enum EVehicleEquipmentType;

namespace localserver {

namespace {

// 0 stands for a part without a StdEquip row, the same value that PlateOn gives for a side without
// a plate.
int TypeOf(const TWEAPON_INFO& part) {
  const auto* equip = GetMetaData<StdEquip>(part.stdid);
  return equip ? int(equip->Type) : 0;
}

int PlateOn(EHitArmor side) {
  switch (side) {
    case eHitArmor_front: return int(Equipment_ArmorFront);
    case eHitArmor_left: return int(Equipment_ArmorLeft);
    case eHitArmor_right: return int(Equipment_ArmorRight);
    case eHitArmor_back: return int(Equipment_ArmorBack);
    default: return 0;
  }
}

// The plate on the side that was hit absorbs as much as it can.
int HurtPlate(const Damage& damage) {
  // Both lookups can yield 0, so a hit on no particular side could match a part without a row. The
  // test of `wanted` below rejects that match.
  const int wanted = PlateOn(damage.with.side);
  const auto plate = std::ranges::find(damage.target.vehicle.weapons, wanted, TypeOf);
  if (!wanted || plate == damage.target.vehicle.weapons.end() || plate->HP == 0) return 0;
  // Limited to what the plate has left, as HP is unsigned and would wrap: 50 points on a plate
  // with 30 take 30 and leave 0.
  const int taken = std::min(damage.points, int(plate->HP));
  plate->HP -= std::uint32_t(taken);
  Battle& battle = damage.target.battle;
  battle.SendHp(damage.target, plate->slot, int(plate->HP), damage.attacker, damage.type, damage.with);
  // Friendly fire wears the plate down too, but enters no statistics.
  if (damage.target.camp == damage.attacker.camp) return taken;
  battle.Count(damage.attacker, BATTLEPROP::EBattleStatAtkOut, taken);
  battle.Count(damage.target, BATTLEPROP::EBattleStatTotalDamage, taken);
  if (const WeaponStats* stats = StatsOf(damage.with)) {
    battle.Count(damage.attacker, stats->dealt, taken);
    battle.Count(damage.target, stats->taken, taken);
  }
  // A plate at 0 returned early above, so this counts once for each time that an enemy shoots it
  // off.
  if (plate->HP == 0)
    for (const auto stat : {BATTLEPROP::EBattleStatBuffBroken, BATTLEPROP::EBattleStatPeiJianSunHuai})
      battle.Count(damage.attacker, stat);
  return taken;
}

}  // namespace

// Sets the hit points to `hp` instead of adding to them, and names the vehicle itself as the
// source.
void RepairPlate(Seat& of, TWEAPON_INFO& plate, int hp) {
  plate.HP = std::uint32_t(hp);
  of.battle.SendHp(of, plate.slot, hp, of, eDamage_Relive);
}

}  // namespace localserver

void PlateRules(localserver::Battle& battle) {
  using namespace localserver;
  battle.plates = HurtPlate;
  // Plates get their full PlateHp here, computed from the vehicle's maxHp.
  battle.OnRelive([](Seat& back) {
    for (TWEAPON_INFO& part : back.vehicle.weapons)
      if (IsPlate(TypeOf(part))) RepairPlate(back, part, PlateHp(part, back.maxHp));
  });
}
