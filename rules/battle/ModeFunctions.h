/*
 * Maps a mode to the function that opens it, in a constexpr switch that also works at compile
 * time.
 */
#pragma once

#include "tables/enums.h"

// What a player's rank must have opened before they fight in a mode.
constexpr FunctionType FunctionOfMode(EMatchMode mode) {
  switch (mode) {
    case EMatchMode::EMatchModeLadder: return FunctionType::HighLadderBattle;
    case EMatchMode::EMatchModePVEEscort: return FunctionType::PVEScort;
    case EMatchMode::EMatchModePVEDefend: return FunctionType::PVEDefendAthera;
    // These two share a function, so they can't be opened separately; the same holds for the three
    // legion modes below.
    case EMatchMode::EMatchModeRace:
    case EMatchMode::EMatchModeNormalScuffle: return FunctionType::BattleSelectEnter;
    case EMatchMode::EMatchModeClimbingTower: return FunctionType::ClimbTower;
    case EMatchMode::EMatchModeCustom: return FunctionType::FreedomMode;
    case EMatchMode::EMatchModePVPDefend: return FunctionType::PVPDefend;
    case EMatchMode::EMatchModeLegionWar:
    case EMatchMode::EMatchModeLegionWar2:
    case EMatchMode::EMatchModeLegionBoss: return FunctionType::LegionWar;
    case EMatchMode::EMatchModeInfinite: return FunctionType::EndlessPattern;
    // A mode without a case ends here, also one newly added to EMatchMode, so callers must be
    // ready for None.
    default: return FunctionType::None;
  }
}
