#pragma once

#include "battle/rules/VehicleSetup.h"
#include "garage/properties/PropShowProperty.h"
#include "tables/enums.h"

#include <vector>

// What a change would bring: the list of every upgrade, and every comparison of two vehicles.
//
//   VehicleSetup next = vehicle.Setup();
//   next.All<PROTO_VEHICLE::stBasePart>()[1].Rank += 1;
//   mPropertyItems.Show(PropertyChanges(vehicle.Setup(), next, PropertyShowInUI::SHOW_VEHICLEDETAIL), &ValueRow::Show);
struct PropertyChange {
  const StdPropShow* row;
  float now = 0, next = 0;  // as shown; 0: it has none
  int slot = 0;             // of the weapon; 0: the vehicle's own

  PropShowProperty Now() const { return {*row, now}; }
  PropShowProperty Gain() const { return {*row, next - now}; }
  // Of a reload less is better.
  bool Better() const { return row->VehicleContrast == 1 ? next < now : next > now; }
};

// By property, and of weapons by their places; in the order in which players read them. What several weapons have alike stands
// there once.
std::vector<PropertyChange> PropertyChanges(const VehicleSetup& now, const VehicleSetup& next, PropertyShowInUI shown);
