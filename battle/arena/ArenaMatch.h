#pragma once

#include "core/state/RunDatas.h"
#include "tables/enums.h"

#include <cstdint>
#include <string>

// What is known of a match before its world exists: the lobby sets it when the server tells which battle comes.
struct ArenaMatch : RunDatas<ArenaMatch> {
  bool OnlineMode = false;  // the program came here through its normal start
  EBattleMode OnlyBattleMode = EBattleMode::EBattleModeNone;  // as the match began
  EBattleMode BattleMode = EBattleMode::EBattleModeNone;      // the rules in force
  EMatchMode MatchMode{};
  std::string ArenaBGM;  // music of the map
  std::uint32_t ArenaSelfCamp = 0;
  std::string GameEndLogStr;  // which screens and failures led out of the battle, for the log
};
