#pragma once

#include "base/Callback.h"

#include <string>
#include <vector>

class AVehicle;
struct StdEquipSlot;

// Possible upgrades: these two functions decide it for every arrow, mark and card. They count upgrades that the player
// can pay for, and better items in the storage, but not single levels of weapons: the next one is nearly always
// affordable.
enum class Improvement {
  None,
  Gear,  // a weapon or an advance part
  Rank,  // the vehicle itself or one of its four parts; takes precedence over Gear
};
Improvement ImprovementOf(const AVehicle& vehicle);

// Whether the mounted equipment can get its next rank or version, or the storage has something better.
bool CanImprove(const AVehicle& vehicle, const StdEquipSlot& slot);

std::string SpriteOf(Improvement improvement);

// Whatever can change these answers:
//
//   for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &MineUILogic::ReloadDatas);
std::vector<VoidFunctionCallback*> ImprovementEvents();
