#pragma once

#include "garage/properties/PropertyChanges.h"

#include <array>
#include <span>
#include <vector>

class AVehicle;

// One value of several vehicles, for a comparison.
struct CompareAVehicleProperty {
  const StdPropShow* row;  // none: it names the weapon whose values follow
  PropertyChange::Weapon weapon{};
  std::array<float, 3> values{};  // as shown; 0: it has none

  enum class Verdict { Even, Better, Worse };
  Verdict Against(std::size_t vehicle) const;  // this one beside the first
};

// A vehicle's own values, now or at its highest rank: crew, paint and other bonuses of its driver are the same for
// every vehicle.
VehicleSetup AsBuilt(const AVehicle& vehicle, bool fullLev);

// Whatever at least one of them has, once; up to three vehicles. Set-ups without a vehicle leave their place empty.
std::vector<CompareAVehicleProperty> CompareVehicles(std::span<const VehicleSetup> vehicles);
