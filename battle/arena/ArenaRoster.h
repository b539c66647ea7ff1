#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// One player of a battle, from the loading screen on.
struct LoadingPlayerInfo {
  PROTO_ARENA_LOADING::TArenaPlayer Player = {};
  bool LocalPlayer = false;
  std::uint32_t Camp = 0;
  int Process = 0;  // of loading, percent
  int KillCount = 0, DeathCount = 0, SupportCount = 0, DamageCount = 0;
  std::uint32_t MeleeScore = 0;
  bool IsOnCircle = false;
  int TeamIndex = 0;  // its place among its side, for the display
};

// One side's score.
struct GameScroe {
  int Camp = 0, Scroe = 0, KillCount = 0, DeathCount = 0;
};

// The players of a battle and its score. Filled before the battle's stage begins, and kept after it for the results.
// The handlers of BattleEvents::roster and ::score read it.
struct ArenaRoster : RunDatas<ArenaRoster> {
  std::vector<LoadingPlayerInfo> ArenaLoadingPlayers;
  LoadingPlayerInfo* Player(std::uint32_t roleIndex);  // null: there is none
  // A bot drives on for a player who leaves, under their name: returns the player's id. Empty: it is only a bot.
  std::string WhoLeft(const std::string& bot) const;
  void Fill(const std::vector<PROTO_ARENA_LOADING::TArenaPlayer>& players, std::uint32_t selfIndex);
  void ChangeVehicle(const PROTO_ARENA_LOGIC::TVehicleInfo& vehicle);  // the player continues in this one
  // The others' data for a player who joins late.
  void UpdatePlayerStat(const PROTO_ARENA_LOGIC::TVehicleInfo& vehicle);

  std::map<std::uint32_t, PROTO_ARENA_LOGIC::TStat> OwnStats;  // the player's statistics, by EBattleStat

  float WinScroe = 0;  // wins the battle
  std::vector<GameScroe> Scroes;
  GameScroe& GetGameScroe(int camp);                // created if missing
  float WinPrograss(const GameScroe& score) const;  // 0 … 1
  struct Kills {
    int own = 0, others = 0;
  };
  Kills KillsOf(int camp) const;  // of this side, and of all others

  void UpdateScore(std::uint32_t roleIndex, std::uint32_t score);  // melee: sorts the players
  int OwnPlace() const;  // rank among the players, from 1; 0: the player doesn't take part
};
