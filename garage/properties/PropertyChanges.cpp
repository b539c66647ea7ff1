/*
 * Turns vehicle setups into lists of values as the player sees them. ValuesOf adds up the fight
 * shares by slot and property and converts the sums; slot 0 is the vehicle itself, other slots are
 * its weapons. PropertyChanges lays the values of two setups side by side, leaves out weapons that
 * repeat another's values and sorts the rest for display. ByWeapon and BySource put headings in
 * between, which are entries with a null row, and NameInList gives the text for both sorts of
 * entry.
 */
#include "garage/properties/PropertyChanges.h"

#include "base/Format.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/Firepower.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Vehicles.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace {

constexpr int kFront = 3, kSide = 4, kRear = 5, kArmour = 209, kDamageASecond = 3501;  // StdPropShow

using ByPlace = std::map<std::pair<int, int>, float>;  // slot and property

ByPlace ValuesOf(const VehicleSetup& setup) {
  const FightShares shares = SharesOf(setup);
  // Shares are summed as integers and converted once per sum: 300 and 200 with a Conversion of
  // 0.01 give 500, then 5. A property without a StdPropShow row is left out.
  std::map<std::pair<int, int>, std::int64_t> sums;
  for (const FightShare& share : shares.All()) sums[{share.slot, int(share.id)}] += share.value;
  ByPlace values;
  for (const auto& [place, sum] : sums)
    if (const auto* row = GetMetaData<StdPropShow>(place.second))
      values[place] = PropShowProperty(*row, float(double(sum) * double(row->Conversion))).PropValue();
  // What the three sides have on average, for lists that show one number.
  if (const auto* armour = GetMetaData<StdPropShow>(kArmour); armour && values.contains({0, kFront}))
    values[{0, kArmour}] =
        PropShowProperty(*armour, (values[{0, kFront}] + values[{0, kSide}] + values[{0, kRear}]) / 3).PropValue();
  // Damage a second isn't a sum of shares. It is worked out from all weapons with their properties
  // and stored for the vehicle as a whole.
  if (const auto* fire = GetMetaData<StdPropShow>(kDamageASecond)) {
    std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons;
    for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
      auto& weapon = weapons.emplace_back();
      // The last two digits of the slot ID are the slot number, so 1203 means slot 3.
      // PropertyChanges cuts the ID the same way, which keeps kinds and values together.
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
  // Fills one side of the entries. try_emplace creates an entry only the first time, so the second
  // call completes what the first began: 40 now and 45 next end up in one entry, and a value that
  // only one setup has leaves the other side at 0.
  const auto put = [&](const VehicleSetup& setup, float PropertyChange::*side) {
    for (const auto& [place, value] : ValuesOf(setup)) {
      const auto* row = GetMetaData<StdPropShow>(place.second);
      // The value has to be tested before the row: ValuesOf may have inserted a zero for a side of
      // the armour that has no row.
      if (value != 0 && (row->ShowType & int(shown)))
        both.try_emplace(place, PropertyChange{row}).first->second.*side = value;
    }
  };
  put(now, &PropertyChange::now);
  put(next, &PropertyChange::next);
  // The next setup is read last, so its equipment decides the kind where a slot holds something
  // different in each.
  std::map<int, int> kinds;  // by slot
  for (const VehicleSetup* setup : {&now, &next})
    for (const PROTO_VEHICLE::stEquip& equip : setup->All<PROTO_VEHICLE::stEquip>())
      if (const auto* row = GetMetaData<StdEquip>(equip.EquipStdID)) kinds[int(equip.EquipSlotStdID % 100)] = row->Type;

  std::map<int, std::vector<PropertyChange>> slots;
  for (const auto& [place, change] : both) slots[place.first].push_back(change);
  std::vector<PropertyChange> changes;
  std::map<int, int> known;  // how many there are of a kind
  for (auto slot = slots.begin(); slot != slots.end(); ++slot) {
    // Skips a slot if an earlier one has exactly the same entries, both now and next. This works
    // because weapon still has its default value in all of them here.
    if (std::any_of(slots.begin(), slot, [&](const auto& other) { return other.second == slot->second; })) continue;
    const int kind = slot->first ? kinds[slot->first] : 0;
    // Numbers the slots that remain, separately for each kind. If slots 1, 2 and 3 hold kind 1 and
    // slot 2 equals slot 1, then slot 1 becomes {1, 0} and slot 3 {1, 1}.
    const int which = known[kind]++;
    // Works on a copy: writing the weapon into slots would make later slots differ from this one
    // in the comparison above.
    for (PropertyChange change : slot->second) {
      change.weapon = {kind, which};
      changes.push_back(change);
    }
  }
  // Being stable, the sort leaves entries with the same display order in the order of their slots.
  std::ranges::stable_sort(changes, {}, [](const PropertyChange& change) { return change.row->Displayorder; });
  return changes;
}

std::vector<PropertyChange> ByWeapon(std::vector<PropertyChange> changes) {
  // Kind 0 sorts first, so the vehicle's own values lead. Within a weapon the display order from
  // before is kept.
  std::ranges::stable_sort(changes, {}, &PropertyChange::weapon);
  if (changes.empty() || changes.front().weapon == changes.back().weapon)
    return changes;  // the screen tells whose they are
  std::vector<PropertyChange> list;
  for (const PropertyChange& change : changes) {
    // A heading goes in where a new weapon starts. It carries that weapon itself, so the entries
    // after it don't get another. Two values of the vehicle and two of a gun make five entries.
    if (change.weapon.kind && (list.empty() || list.back().weapon != change.weapon))
      list.push_back({.row = nullptr, .weapon = change.weapon});
    list.push_back(change);
  }
  return list;
}

std::vector<PropertyChange> BySource(const VehicleSetup& setup, PropertyShowInUI shown) {
  const FightShares shares = SharesOf(setup);
  // The key's order is the list's order. The slot comes last, so the same property of several guns
  // lies side by side.
  std::map<std::tuple<PropertySource, int, int, int>, std::int64_t> sums;  // by source, order, property and slot
  for (const FightShare& share : shares.All())
    if (const auto* row = GetMetaData<StdPropShow>(share.id);
        row && share.from != PropertySource::S_Vehicle && (row->ShowType & int(shown)))
      sums[{share.from, int(row->Displayorder), int(share.id), share.slot}] += share.value;
  std::vector<PropertyChange> list;
  for (const auto& [place, sum] : sums) {
    const auto* row = GetMetaData<StdPropShow>(std::get<2>(place));
    PropertyChange one{.row = row, .from = std::get<0>(place)};
    // Only next is filled, as there is nothing to compare with; now stays 0.
    one.next = PropShowProperty(*row, float(double(sum) * double(row->Conversion))).PropValue();
    // Comes before the heading is added, so a source whose values all come to 0 doesn't get one.
    if (one.next == 0) continue;
    if (list.empty() || list.back().from != one.from) list.push_back({.row = nullptr, .from = one.from});
    // The slot isn't part of the entry, so equal bonuses to several guns compare as equal and are
    // listed once.
    if (list.back() != one) list.push_back(one);  // several guns that load faster alike
  }
  return list;
}

std::string NameInList(const PropertyChange& entry) {
  using enum PropertySource;
  constexpr std::pair<PropertySource, const char*> kSources[] = {{S_Paint, "ID_Paint"},
                                                                 {S_Flag, "ID_Paint_Flag"},
                                                                 {S_Applique, "ID_Paint_Applique"},
                                                                 {S_Mascot, "ID_Paint_Mascot"},
                                                                 {S_Member, "ID_Militarycamp"},
                                                                 {S_Skill, "ID_Skill"},
                                                                 {S_AdPart, "ID_AdPart_The_title"},
                                                                 {S_Suit, "ID_SuitPerportys"},
                                                                 {S_ScienceTresearch, "ID_Skill_Research"},
                                                                 {S_Commander, "ID_Camp_Commander"},
                                                                 {S_CommandRoom, "ID_CommandRoom_Title_Desc"}};
  if (entry.row)
    return LParsed(entry.weapon.kind ? entry.row->Name
                                     : entry.row->MiniName);  // the short one would name the weapon again
  // Headings from ByWeapon keep the default source S_Vehicle, which isn't in the table, so they
  // get the name of their equipment type.
  const auto* source = std::ranges::find(kSources, entry.from, &std::pair<PropertySource, const char*>::first);
  return source == std::end(kSources) ? UICommonUtil::GetEquipTypeDesc(entry.weapon.kind)
                                      : Format(L("ID_ThanksTo"), L(source->second));
}
