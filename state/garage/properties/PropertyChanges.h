#pragma once

#include "rules/growth/VehicleSetup.h"
#include "state/garage/properties/PropShowProperty.h"
#include "tables/enums.h"

#include <compare>
#include <string>
#include <vector>

// One property before and after a change. Used by the lists of all upgrades, and to compare two vehicles.
//
//   VehicleSetup next = vehicle.Setup();
//   next.All<PROTO_VEHICLE::stBasePart>()[1].Rank += 1;
//   mProperties.Show(PropertyChanges(vehicle.Setup(), next, PropertyShowInUI::SHOW_VEHICLEDETAIL));  // a ValueList
struct PropertyChange {
  const StdPropShow* row;
  float now = 0, next = 0;  // rounded as displayed; 0: doesn't have this property
  struct Weapon {
    // kind: EVehicleEquipmentType, 0 for the vehicle itself. which: index among different weapons of this kind
    int kind = 0, which = 0;
    auto operator<=>(const Weapon&) const = default;
  } weapon{};                                       // the weapon that has the property
  int alike = 1;                                    // number of weapons with these values
  int shells = 1;                                   // number of shells per shot, each of which does this damage
  PropertySource from = PropertySource::S_Vehicle;  // for other sources only their bonuses are listed
  bool operator==(const PropertyChange&) const = default;

  PropShowProperty Now() const { return {*row, now}; }
  PropShowProperty Gain() const { return {*row, next - now}; }
  // For some properties, such as the reload time, less is better.
  bool Better() const { return row->VehicleContrast ? next < now : next > now; }
};

// The values of both setups, by property, and for weapons by slot; in display order. Weapons with equal values are
// listed once.
std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown);
std::vector<PropertyChange> OnlyChanged(std::vector<PropertyChange> changes);

// The bonuses from all other sources, in per cent, as the cards of these sources show them.
std::vector<PropertyChange> BySource(const VehicleSetup& setup);

// First the vehicle's own values, then the values of each weapon and the bonuses of each source. Entries without a row
// are their headings. A ValueList calls this itself.
std::vector<PropertyChange> WithHeadings(std::vector<PropertyChange> values);
std::string NameInList(const PropertyChange& entry);
std::string ShellsInList(int shells);  // "3 × ", before the damage of each; empty for one
