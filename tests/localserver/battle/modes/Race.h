#pragma once

#include "localserver/battle/BattleMaps.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

// A race of three players on the game's race track.
struct Race : testing::Test {
  static localserver::BattlePlan Plan() {
    UseTables();
    return {.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeRacingRazi),
            .mode = EBattleMode::EBattleModeRacingRazi,
            .matchMode = EMatchMode::EMatchModeRace};
  }
  Race() { battle.Begin(); }

  TestBattle battle{3, 0, Plan()};
};
