#pragma once

#include "garage/research/ResearchTree.h"
#include "lobby/vehicles/UserVehicleItemButton.h"

// A vehicle of the research tree: its name, whether the player owns it, and how to get it.
class VehicleCard : public UserVehicleItemButton {
public:
  using UserVehicleItemButton::UserVehicleItemButton;
  void Show(const ResearchTree::Entry& entry, bool chosen);
};

// A short text about how to get the vehicle: "Lv.7 Captain", "Gold: 1500". If the player owns it, its rank.
std::string GetSourceStrByRdType(const ResearchTree::Entry& entry);
