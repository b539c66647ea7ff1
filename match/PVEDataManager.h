#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARENA_LOADING.h"

#include <optional>

// The battle against the computer that the player fights, as its scene information tells.
struct PVEDataManager : LoginDatas<PVEDataManager> {
  std::optional<PROTO_ARENA_LOADING::TEscortRule> SM_escortRule;              // only in convoys
  std::optional<PROTO_ARENA_LOADING::TDefendAthenaRule> SM_DefendAthenaRule;  // only in defences
  int Pve_difficultLevel = 0;                                                 // PVEDifficultType
  std::uint32_t mCurSelectClimbTower = 0;                                     // row of StdClimbingTower; 0: none

  void Take(const PROTO_ARENA_LOADING::TSM_SCENE_INFO& scene) {
    const auto first = [](const auto& all) { return all.empty() ? std::nullopt : std::optional(all.front()); };
    const auto rule = first(scene.rule);
    SM_escortRule = rule ? first(rule->escort) : std::nullopt;
    SM_DefendAthenaRule = rule ? first(rule->athena) : std::nullopt;
    Pve_difficultLevel = rule ? rule->difficultLevel : 0;
    if (scene.climbTowerLevel) mCurSelectClimbTower = scene.climbTowerLevel;
  }
};
