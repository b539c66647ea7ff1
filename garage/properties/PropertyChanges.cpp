#include "garage/properties/PropertyChanges.h"

#include "battle/rules/Firepower.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <tuple>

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
  std::vector<PropertyChange> changes;
  for (const auto& [place, change] : both)
    if (std::ranges::none_of(changes, [&](const PropertyChange& other) {
          return std::tie(other.row, other.now, other.next) == std::tie(change.row, change.now, change.next);
        }))
      changes.push_back(change);
  std::ranges::stable_sort(changes, {}, [](const PropertyChange& change) { return change.row->Displayorder; });
  return changes;
}
