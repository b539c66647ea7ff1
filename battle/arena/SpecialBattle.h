#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"

#include <cstdint>
#include <vector>

struct StdClimbingTower;
namespace PROTO_ARENA_LOADING {
struct TSM_SCENE_INFO;
}

// What a floor of the tower is about: StdClimbingTower::BattleUItype.
enum class EPataBattleMode : std::int32_t { None, Kill, StickTime, DefendTarget, DefendTargetAndStickTime, Boss };

// The objectives of a battle against the computer, from the server (SpecialBattleMessages.cpp).
struct SpecialBattle : RunDatas<SpecialBattle> {
  int target = -1;  // the vehicle to protect or to destroy; -1: none

  // An escort: the target's route, and how near friends must be for it to move.
  std::vector<engine::Vec3> points;
  float r = 0;  // metres
  bool moving = false;
  int difficulty = 2;  // 1 to 3

  const StdClimbingTower* floor = nullptr;  // of the tower

  // Progress: in percent for convoys, by waves for modes that have them. `endlessWaves` is the last one of endless
  // mode.
  std::uint32_t percent = 0, wave = 0, waves = 0, endlessWaves = 0;

  // After PVEDataManager::Take, which knows the tower's floor.
  void Begin(const PROTO_ARENA_LOADING::TSM_SCENE_INFO& scene);
};
