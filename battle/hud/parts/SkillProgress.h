#pragma once

#include "engine/math/types.h"

#include <string>

class BattleSkillBase;
class VehicleWeaponGroup;

// The progress of a skill's cooldown or reload, or its rounds.
struct SkillProgress {
  std::string text;  // seconds with one decimal, or rounds; empty: none
  float share = 1;   // 1: ready, or full
  engine::Color color;
  bool waits = false;  // the text is seconds
};
SkillProgress Progress(const BattleSkillBase& skill);

// What is left of the pause between two shots of a magazine, 0 to 1. Short pauses count as none: they would only
// flicker.
float ShotPause(const BattleSkillBase& skill);

// Whether the player can reload it: its magazine doesn't fill by itself.
bool IsReloadedByHand(const VehicleWeaponGroup& weapon);
