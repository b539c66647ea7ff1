#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "tables/enums.h"

#include <cstdint>
#include <string>
#include <vector>

// What is known about a match before its world exists: the lobby sets it when the server announces the battle.
struct ArenaMatch : RunDatas<ArenaMatch> {
  EBattleMode OnlyBattleMode = EBattleMode::EBattleModeNone;  // as the match began; the results need it
  EBattleMode BattleMode = EBattleMode::EBattleModeNone;      // the rules in force
  EMatchMode MatchMode{};
  bool IsShowBattleGifDes = false;  // the mode is explained at the start

  std::string ArenaBGM;  // music of the map
  std::string ArenaMapName, ClientSceneName;
  std::uint32_t ClientMapId = 0;                         // of StdClientMap
  std::vector<engine::Vec3> BirthMapPosA, BirthMapPosB;  // where the sides begin, for the minimap

  std::uint32_t ArenaSelfCamp = 0;
  PROTO_ARENA_LOADING::TArenaPlayer ArenaMyselfPLayer;
  bool NoFule = false;  // the battle counts for no tasks

  std::string LastBattleId;       // of this battle or the last one; empty once it has ended
  std::string ShownBattleId;      // whose result the player has seen
  std::string ShowAgainBattleId;  // whose result the lobby is showing now
  bool Running = false;           // the battle had already begun when the player joined
  std::string VoiceRoomId;        // channel of the own side
  std::string GameEndLogStr;      // which screens and failures led out of the battle, for the log
};
