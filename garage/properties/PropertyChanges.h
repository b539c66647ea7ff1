#pragma once

#include "garage/properties/PropShowProperty.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/enums.h"

#include <compare>
#include <string>
#include <vector>

// The effect of a change: for the list of every upgrade, and every comparison of two vehicles.
//
//   VehicleSetup next = vehicle.Setup();
//   next.All<PROTO_VEHICLE::stBasePart>()[1].Rank += 1;
//   mProperties.Show(PropertyChanges(vehicle.Setup(), next, PropertyShowInUI::SHOW_VEHICLEDETAIL));  // a ValueList
struct PropertyChange {
  const StdPropShow* row;
  float now = 0, next = 0;  // as shown; 0: it has none
  struct Weapon {
    int kind = 0, which = 0;  // EVehicleEquipmentType, 0: the vehicle itself; which of those that differ
    auto operator<=>(const Weapon&) const = default;
  } weapon{};                                       // whose it is
  int alike = 1;                                    // number of weapons with these values
  int shells = 1;                                   // that do this damage, each of them, when they leave together
  PropertySource from = PropertySource::S_Vehicle;  // of others only what these add
  bool operator==(const PropertyChange&) const = default;

  PropShowProperty Now() const { return {*row, now}; }
  PropShowProperty Gain() const { return {*row, next - now}; }
  // Of a reload less is better.
  bool Better() const { return row->VehicleContrast == 1 ? next < now : next > now; }
};

// By property, and for weapons by their slots; in display order. Weapons with equal values are listed once.
std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown);
std::vector<PropertyChange> OnlyChanged(std::vector<PropertyChange> changes);

// The bonuses to a vehicle's values from all other sources, in per cent, as the cards of these sources show them.
std::vector<PropertyChange> BySource(const VehicleSetup& setup);

// First what is the vehicle's own, then each weapon's values and what each source adds, below entries without a row
// that name them. A ValueList does so by itself.
std::vector<PropertyChange> WithHeadings(std::vector<PropertyChange> values);
std::string NameInList(const PropertyChange& entry);
