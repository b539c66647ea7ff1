#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"
#include "engine/node.h"

class VehicleBase;

// Fights in the player's own vehicle with their keys: scripts that take pictures of battles can't see the field.
struct FightPilot : RunDatas<FightPilot> {
  static void RegisterCommand();  // "Fight [aim|off]"
  void Start(bool drives, bool aims = true);

private:
  void Step();
  void Aim(VehicleBase& own, const VehicleBase& enemy) const;
  void Drive(const VehicleBase& own, engine::Vec3 goal, bool goes);
  void Hold(const char* key, bool& held, bool down) const;
  bool runs = false, aims = false, drives = false, left = false, right = false, fires = false, moves = false;
  double planned = 0;  // Clock::Now() of the last search for a way
  engine::Vec3 next;   // the point of that way to which it drives
};
