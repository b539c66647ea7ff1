#pragma once

#include "core/state/RunDatas.h"
#include "engine/input_script.h"

// Drives the player's own racer with their keys, from gate to gate: scripts and tests can't see the road.
struct RacePilot : RunDatas<RacePilot> {
  static void RegisterCommand();  // "DriveRace"
  void Start();                   // drives until the finish

private:
  void Step();
  engine::HeldKeys keys;
  bool drives = false;
  int gear = 0;
};
