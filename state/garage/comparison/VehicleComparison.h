#pragma once

#include "state/garage/properties/PropertyChanges.h"

#include <array>
#include <span>
#include <vector>

// One value of several vehicles, for a comparison.
struct CompareAVehicleProperty {
  const StdPropShow* row;  // null for the heading of a weapon's values
  PropertyChange::Weapon weapon{};
  std::array<float, 3> values{};       // rounded as displayed; 0: the vehicle doesn't have this property
  std::array<int, 3> shells{1, 1, 1};  // fired at once, each with this value

  enum class Verdict { Even, Better, Worse };
  Verdict Against(std::size_t vehicle) const;  // compares this vehicle with the first one
};

// The properties that at least one of up to three vehicles has. The column of a setup without a vehicle stays empty.
std::vector<CompareAVehicleProperty> CompareVehicles(std::span<const VehicleSetup> vehicles);
