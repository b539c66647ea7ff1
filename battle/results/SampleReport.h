#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <cstdint>

// A made-up end of a battle, for tests, pictures and the console command "Result".
struct SampleReport {
  EMatchMode mode = EMatchMode::EMatchModeNormal;
  bool won = true;
  int players = 20;
  int place = 3;  // of the player themselves
  std::uint32_t experience = 640;
  int items = 3;
  int ladderScore = 1990;

  PROTO_ARENA_LOGIC::TSM_BATTLE_REPORT Make() const;
};
