#pragma once

#include "garage/research/ResearchTree.h"
#include "garage/vehicles/screens/UserVehicleItemButton.h"

// A vehicle of the research tree: what it is, whether it is the player's, and what leads to it.
class VehicleCard : public UserVehicleItemButton {
public:
  using UserVehicleItemButton::UserVehicleItemButton;
  void Show(const ResearchTree::Entry& entry, bool chosen);
};

// What it takes to get a vehicle, in a word or two: "lv.7", "1500 gold". Empty for their own.
std::string GetSourceStrByRdType(const ResearchTree::Entry& entry);
