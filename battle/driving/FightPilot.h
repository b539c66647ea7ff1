#pragma once

#include "core/state/RunDatas.h"
#include "engine/input_script.h"
#include "engine/math/types.h"
#include "engine/node.h"

class GameArenaManager;
class VehicleBase;

// Fights in the player's own vehicle with their keys: scripts that take pictures of battles can't see the field.
struct FightPilot : RunDatas<FightPilot> {
  static void RegisterCommand();  // "Fight [aim|off]"
  void Start(bool drives, bool aims = true);

private:
  void Step();
  struct Enemy {
    Ref<VehicleBase> vehicle;
    float far = 0;  // m
  };
  static Enemy Choose(const GameArenaManager& arena, const VehicleBase& own);
  static void Aim(VehicleBase& own, const VehicleBase& enemy);
  float Course(const VehicleBase& own, engine::Vec3 goal);
  engine::HeldKeys keys;
  bool runs = false, aims = false, drives = false, moves = false;
  double planned = 0;  // Clock::Now() of the last search for a way
  engine::Vec3 next;   // the point of that way to which it drives
};
