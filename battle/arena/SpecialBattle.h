#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"

#include <vector>

struct StdClimbingTower;

// What a battle against the computer is about. Who leads such a battle writes it here; until then it is empty.
struct SpecialBattle : RunDatas<SpecialBattle> {
  int target = 0;  // the vehicle to protect or to destroy

  // An escort: the target's way, and how near friends must be for it to move.
  std::vector<engine::Vec3> points;
  float r = 0;  // metres
  bool moving = false;
  int difficulty = 2;  // 1 to 3

  const StdClimbingTower* floor = nullptr;  // of the tower
};
