#pragma once

#include <cstdint>

// How a player goes into battle: the parameter of MatchTimeUILogic.
enum class GamePlayType : std::int32_t {
  Null_Game = 0,
  Single_Game = 1,
  MorePlayer_Game = 2,  // with a team
  MeleeFight_Game = 3,
  EndLess_Game = 4,
  Guide_Game = 100,
  Again_Game = 101,  // alone, in the mode of MatchDatas::SingleModeSelect, which was chosen before
};
