#include "garage/properties/PropertyChanges.h"

#include "battle/rules/Firepower.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Vehicles.h"

#include <algorithm>
#include <map>

namespace {

constexpr int kFront = 3, kSide = 4, kRear = 5, kArmour = 209, kDamageASecond = 3501;  // StdPropShow

using ByPlace = std::map<std::pair<int, int>, float>;  // slot and property

ByPlace ValuesOf(const VehicleSetup& setup) {
  const FightShares shares = SharesOf(setup);
  std::map<std::pair<int, int>, std::int64_t> sums;
  for (const FightShare& share : shares.All()) sums[{share.slot, int(share.id)}] += share.value;
  ByPlace values;
  for (const auto& [place, sum] : sums)
    if (const auto* row = GetMetaData<StdPropShow>(place.second))
      values[place] = PropShowProperty(*row, float(double(sum) * double(row->Conversion))).PropValue();
  // What the three sides have on average, for lists that show one number.
  if (const auto* armour = GetMetaData<StdPropShow>(kArmour); armour && values.contains({0, kFront}))
    values[{0, kArmour}] = PropShowProperty(*armour, (values[{0, kFront}] + values[{0, kSide}] + values[{0, kRear}]) / 3).PropValue();
  if (const auto* fire = GetMetaData<StdPropShow>(kDamageASecond)) {
    std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons;
    for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
      auto& weapon = weapons.emplace_back();
      weapon.index = equip.EquipSlotStdID % 100;
      weapon.stdid = equip.EquipStdID;
      const auto props = FightProps(shares, int(weapon.index));
      weapon.props.assign(props.begin(), props.end());
    }
    values[{0, kDamageASecond}] = PropShowProperty(*fire, DamageASecond(setup.vehicle, weapons)).PropValue();
  }
  return values;
}

}  // namespace

std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown) {
  std::map<std::pair<int, int>, PropertyChange> both;
  const auto put = [&](const VehicleSetup& setup, float PropertyChange::*side) {
    for (const auto& [place, value] : ValuesOf(setup)) {
      const auto* row = GetMetaData<StdPropShow>(place.second);
      if (value != 0 && (row->ShowType & int(shown))) both.try_emplace(place, PropertyChange{.row = row, .slot = place.first}).first->second.*side = value;
    }
  };
  put(now, &PropertyChange::now);
  put(next, &PropertyChange::next);
  std::map<int, int> kinds;  // by slot
  for (const VehicleSetup* setup : {&now, &next})
    for (const PROTO_VEHICLE::stEquip& equip : setup->All<PROTO_VEHICLE::stEquip>())
      if (const auto* row = GetMetaData<StdEquip>(equip.EquipStdID)) kinds[int(equip.EquipSlotStdID % 100)] = row->Type;

  std::map<int, std::vector<PropertyChange>> slots;
  for (const auto& [place, change] : both) slots[place.first].push_back(change);
  std::vector<PropertyChange> changes;
  std::map<int, int> known;  // how many there are of a kind
  for (auto slot = slots.begin(); slot != slots.end(); ++slot) {
    if (std::any_of(slots.begin(), slot, [&](const auto& other) { return other.second == slot->second; })) continue;
    const int kind = slot->first ? kinds[slot->first] : 0;
    const int which = known[kind]++;
    for (PropertyChange change : slot->second) {
      change.weapon = {kind, which};
      changes.push_back(change);
    }
  }
  std::ranges::stable_sort(changes, {}, [](const PropertyChange& change) { return change.row->Displayorder; });
  return changes;
}

std::vector<PropertyChange> ByWeapon(std::vector<PropertyChange> changes) {
  std::ranges::stable_sort(changes, {}, &PropertyChange::weapon);
  if (changes.empty() || changes.front().weapon == changes.back().weapon) return changes;  // the screen tells whose they are
  std::vector<PropertyChange> list;
  for (const PropertyChange& change : changes) {
    if (change.weapon.kind && (list.empty() || list.back().weapon != change.weapon))
      list.push_back({.row = nullptr, .weapon = change.weapon});
    list.push_back(change);
  }
  return list;
}

std::string NameInList(const StdPropShow* row, PropertyChange::Weapon weapon) {
  if (!row) return UICommonUtil::GetEquipTypeDesc(weapon.kind);
  return LParsed(weapon.kind ? row->Name : row->MiniName);  // the short one would name the weapon again
}
