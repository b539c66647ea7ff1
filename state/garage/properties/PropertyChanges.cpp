/*
 * Works out a vehicle's properties before and after a change and shapes them into list entries.
 * ValuesOf reduces one setup to rounded values by weapon and property; PropertyChanges runs it for
 * both setups, pairs the results and folds equal weapons into one entry. BySource instead sums the
 * bonuses by where they come from. The entries can then pass through OnlyChanged and WithHeadings,
 * in this order, and NameInList gives the text for values and headings alike.
 */
#include "state/garage/properties/PropertyChanges.h"

#include "base/Format.h"
#include "protocol/PROTO_VEHICLE.h"
#include "resources/looks/Vehicles.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/Firepower.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace {

constexpr int kArmour = 209, kDamageASecond = 3501;  // rows of StdPropShow that exist only for screens
constexpr int kFourthArmour = 19;                    // only other publishers' vehicles have it

using Weapon = PropertyChange::Weapon;

struct Values {
  std::map<std::pair<Weapon, int>, float> all;  // by weapon and property
  std::map<Weapon, int> shells;                 // fired at once
};

// Battles round each share. Only rows whose decimals show less than a whole unit need the rest.
double ShownOf(const FightShare& share) {
  const auto* row = GetMetaData<StdPropShow>(share.id);
  // Two shares of 1.4 count as 1 + 1 = 2, not as 2.8 rounded to 3.
  return row && row->Decimal > 0 && row->Conversion >= 1 ? share.value : std::round(share.value);
}

// The equipment goes first, because it fills the map from slots to weapons by which the shares are
// then assigned. Shares of a slot that isn't in this map are left out. The average armour comes
// last, as it needs the finished sums.
Values ValuesOf(const VehicleSetup& setup) {
  Values values;
  const FightShares shares = SharesOf(setup);
  // Slot 0 is the vehicle itself, so its shares land under the default Weapon.
  std::map<int, Weapon> weapons{{0, {}}};  // by slot
  std::map<int, int> known;                // number of weapons of each type
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> firing;
  // Converts and rounds for display. A property without a row is dropped, so PropertyChanges can
  // count on finding the row of each stored value.
  const auto put = [&](Weapon weapon, int property, double value) {
    if (const auto* row = GetMetaData<StdPropShow>(property))
      values.all[{weapon, property}] = PropShowProperty(*row, float(value * double(row->Conversion))).PropValue();
  };
  for (const PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>()) {
    const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
    if (!row) continue;
    // The last two digits of the ID are the slot's number: 1203 gives 3. `which` counts up for
    // each type, so the second weapon of a type gets 1.
    const int slot = int(equip.EquipSlotStdID % 100);
    const Weapon weapon = weapons[slot] = {row->Type, known[row->Type]++};
    values.shells[weapon] = ShellsOf(*row, GetMetaData<StdEquipSlot>(equip.EquipSlotStdID));
    const auto props = FightProps(shares, slot);
    firing.push_back({.index = std::uint32_t(slot), .stdid = equip.EquipStdID});
    firing.back().props.assign(props.begin(), props.end());
    // This is the damage of one weapon alone; the call after the loop takes all of them together
    // for the vehicle's own entry.
    put(weapon, kDamageASecond, DamageASecond(setup.vehicle, {&firing.back(), 1}));
  }
  put({}, kDamageASecond, DamageASecond(setup.vehicle, firing));

  // Summing comes before put, so that conversion and display rounding happen once for each total.
  std::map<std::pair<Weapon, int>, double> sums;
  for (const FightShare& share : shares.All())
    if (const auto weapon = weapons.find(share.slot); weapon != weapons.end())
      sums[{weapon->second, int(share.id)}] += ShownOf(share);
  for (const auto& [place, sum] : sums) put(place.first, place.second, sum);
  // The average armour, for lists that show a single value.
  float armour = 0;
  int sides = 0;
  // Sides of 30, 20 and 10 give 60 / 3 = 20. A side that isn't in the map doesn't lower the
  // average, but one stored as 0 does.
  for (const int side :
       {int(VehicleProp::FrontArmour), int(VehicleProp::SideArmour), int(VehicleProp::RearArmour), kFourthArmour})
    if (const auto one = values.all.find({{}, side}); one != values.all.end()) {
      armour += one->second;
      ++sides;
    }
  if (const auto* row = GetMetaData<StdPropShow>(kArmour); row && sides)
    values.all[{{}, kArmour}] = PropShowProperty(*row, armour / float(sides)).PropValue();  // its parts are converted
  return values;
}

}  // namespace

// Weapons are paired by kind and by their order within the kind, not by slot: the first of a kind
// now is compared with the first of that kind next. A property that only one setup has keeps 0 on
// the other side.
std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown) {
  std::map<Weapon, std::map<int, PropertyChange>> both;  // by weapon and property
  const auto put = [&](const VehicleSetup& setup, float PropertyChange::* side) {
    const Values values = ValuesOf(setup);
    for (const auto& [place, value] : values.all) {
      const auto* row = GetMetaData<StdPropShow>(place.second);
      if (value == 0 || !(row->ShowType & int(shown))) continue;
      const auto serves = [row](const auto& weapon) { return weapon.first.kind == row->EquipSlotLim; };
      const bool limited = row->EquipSlotLim && shown != PropertyShowInUI::SHOW_MAIN;  // only for such a weapon
      if (limited && std::ranges::none_of(values.shells, serves)) continue;
      // A property for one kind of weapon is dropped for other kinds, but kept for the vehicle
      // itself, whose kind is 0.
      if (row->WeaponType && place.first.kind && place.first.kind != row->WeaponType) continue;
      // try_emplace keeps an entry that the other setup made, so only this side's value is
      // written.
      PropertyChange& change = both[place.first].try_emplace(place.second, PropertyChange{row}).first->second;
      change.*side = value;
      const auto shells = values.shells.find(place.first);
      if (shells != values.shells.end() && std::ranges::count(PropertiesOf(PropWord::Damage), std::uint32_t(row->Id)))
        change.shells = shells->second;
    }
  };
  // `now` goes second, so where both setups have the damage of a weapon, its present number of
  // shells is the one that stays.
  put(next, &PropertyChange::next);
  put(now, &PropertyChange::now);

  std::vector<PropertyChange> changes;
  for (auto weapon = both.begin(); weapon != both.end(); ++weapon) {
    // The entries in the map still have the default `weapon` and `alike`, so they can be equal for
    // different weapons. That is why the loop below fills in copies.
    const auto same = [&](const auto& other) {
      return other.first.kind == weapon->first.kind && other.second == weapon->second;
    };
    // If the first and third of three weapons are equal, the first is listed with alike 2, the
    // second with 1, and the third is skipped.
    if (std::any_of(both.begin(), weapon, same)) continue;
    const int alike = int(std::count_if(weapon, both.end(), same));
    for (auto [property, change] : weapon->second) {
      change.weapon = weapon->first;
      change.alike = alike;
      changes.push_back(change);
    }
  }
  // Entries with the same display order stay sorted by weapon and then by property, as the maps
  // gave them.
  std::ranges::stable_sort(changes, {}, [](const PropertyChange& change) { return change.row->Displayorder; });
  return changes;
}

// Compares rounded values, so a change too small to display is dropped. Headings have 0 on both
// sides and would be dropped too, so this has to run before WithHeadings.
std::vector<PropertyChange> OnlyChanged(std::vector<PropertyChange> changes) {
  std::erase_if(changes, [](const PropertyChange& change) { return change.now == change.next; });
  return changes;
}

std::vector<PropertyChange> BySource(const VehicleSetup& setup) {
  const FightShares shares = SharesOf(setup);
  // skips bonuses that the vehicle can't use, such as those for howitzers without a howitzer
  const auto counts = [&shares](const FightShare& received) {
    const auto properties = PropertiesOf(received.id);
    return std::ranges::any_of(shares.All(), [&](const FightShare& share) {
      return share.from == received.from && (share.id == received.id || std::ranges::count(properties, share.id));
    });
  };
  // The key already puts the list in order, so it needs no sort. Unlike in ValuesOf, the shares
  // are summed unrounded.
  std::map<std::tuple<PropertySource, int, int>, double> sums;  // by source, display order and property
  for (const FightShare& received : shares.WordShares())
    if (const auto* row = GetMetaData<StdPropShow>(received.id);
        row && received.from != PropertySource::S_Vehicle && counts(received))
      sums[{received.from, int(row->Displayorder), int(received.id)}] += received.value;
  std::vector<PropertyChange> list;
  for (const auto& [place, sum] : sums) {
    const auto* row = GetMetaData<StdPropShow>(std::get<2>(place));
    PropertyChange one{.row = row, .from = std::get<0>(place)};
    one.next = PropShowProperty(*row, float(sum * double(row->Conversion))).PropValue();
    if (one.next != 0) list.push_back(one);
  }
  return list;
}

std::vector<PropertyChange> WithHeadings(std::vector<PropertyChange> values) {
  const auto groupOf = [](const PropertyChange& value) { return std::tuple(value.from, value.weapon); };
  // The sort is stable to preserve the display order within each group. It has to precede the next
  // test, which takes equal groups at both ends to mean that there is just one.
  std::ranges::stable_sort(values, {}, groupOf);
  if (values.empty() || groupOf(values.front()) == groupOf(values.back()))
    return values;  // a single group needs no heading
  std::vector<PropertyChange> list;
  for (const PropertyChange& value : values) {
    const bool named = value.weapon.kind || value.from != PropertySource::S_Vehicle;
    // A heading carries the group of its values, so the next value matches list.back() and doesn't
    // get another. The vehicle's own values go without one.
    if (named && (list.empty() || groupOf(list.back()) != groupOf(value)))
      list.push_back({.row = nullptr, .weapon = value.weapon, .alike = value.alike, .from = value.from});
    list.push_back(value);
  }
  return list;
}

std::string NameInList(const PropertyChange& entry) {
  using enum PropertySource;
  constexpr std::pair<PropertySource, const char*> kSources[] = {{S_Paint, "ID_Coating"},
                                                                 {S_Flag, "ID_Paint_Flag"},
                                                                 {S_Applique, "ID_Paint_Applique"},
                                                                 {S_Mascot, "ID_Paint_Mascot"},
                                                                 {S_Member, "ID_Militarycamp"},
                                                                 {S_Skill, "ID_Skill"},
                                                                 {S_AdPart, "ID_AdPart_The_title"},
                                                                 {S_Suit, "ID_SuitPerportys"},
                                                                 {S_ScienceTresearch, "ID_Skill_ResearchSource"},
                                                                 {S_Commander, "ID_Camp_Commander"},
                                                                 {S_CommandRoom, "ID_CommandRoom_Title_Desc"}};
  if (entry.row)
    return LParsed(entry.weapon.kind ? entry.row->Name
                                     : entry.row->MiniName);  // MiniName would repeat the weapon's name
  const auto* source = std::ranges::find(kSources, entry.from, &std::pair<PropertySource, const char*>::first);
  // S_Vehicle isn't in the table, so the headings of weapons go on to the name of their kind.
  if (source != std::end(kSources)) return Format(L("ID_ThanksTo"), L(source->second));
  const std::string kind = UICommonUtil::GetEquipTypeDesc(entry.weapon.kind);
  return entry.alike > 1 ? Format("{0} × {1}", entry.alike, kind) : kind;
}

std::string ShellsInList(int shells) { return shells > 1 ? Format("{0} × ", shells) : ""; }
