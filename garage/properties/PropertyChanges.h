#pragma once

#include "garage/properties/PropShowProperty.h"
#include "rules/growth/VehicleSetup.h"
#include "tables/enums.h"

#include <compare>
#include <string>
#include <vector>

// What a change would bring: the list of every upgrade, and every comparison of two vehicles.
//
//   VehicleSetup next = vehicle.Setup();
//   next.All<PROTO_VEHICLE::stBasePart>()[1].Rank += 1;
//   mPropertyItems.Show(PropertyChanges(vehicle.Setup(), next, PropertyShowInUI::SHOW_VEHICLEDETAIL), &ValueRow::Show);
struct PropertyChange {
  const StdPropShow* row;
  float now = 0, next = 0;  // as shown; 0: it has none
  struct Weapon {
    int kind = 0, which = 0;  // EVehicleEquipmentType, 0: the vehicle itself; which of those that differ
    auto operator<=>(const Weapon&) const = default;
  } weapon{};                                       // whose it is
  PropertySource from = PropertySource::S_Vehicle;  // of others only what these add
  bool operator==(const PropertyChange&) const = default;

  PropShowProperty Now() const { return {*row, now}; }
  PropShowProperty Gain() const { return {*row, next - now}; }
  // Of a reload less is better.
  bool Better() const { return row->VehicleContrast == 1 ? next < now : next > now; }
};

// By property, and of weapons by their places; in the order in which players read them. Of several weapons that are
// alike, one stands there.
std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown);

// For lists in which several weapons stand: first what is the vehicle's own, then the values of each weapon below an
// entry without a row that names it.
std::vector<PropertyChange> ByWeapon(std::vector<PropertyChange> changes);
// What everything but the vehicle itself adds to its values, below an entry without a row for each source.
std::vector<PropertyChange> BySource(const VehicleSetup& setup, PropertyShowInUI shown);
// What such lists call an entry.
std::string NameInList(const PropertyChange& entry);
