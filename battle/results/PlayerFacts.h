#pragma once

#include "battle/arena/ArenaRoster.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <string>
#include <vector>

// A player's data for any list of players: from the roster while a battle loads or runs, or from its report.
struct PlayerFacts {
  std::string roleId, name, guild;
  int place = 0;  // from 1 on
  std::uint32_t rank = 0, vip = 0, country = 0;
  std::uint32_t vehicle = 0, vehicleGrade = 0;  // row of StdVehicle
  std::uint32_t kills = 0, damage = 0, assists = 0, deaths = 0, score = 0;
  std::uint32_t team = 0;  // players who joined together have the same number; 0: joined alone
  std::uint32_t mvp = 0;   // 1 to 3: one of the three best of the battle
  bool own = false, ownCamp = false, dead = false;
  std::uint32_t index = 0;       // in the roster
  int loaded = 0;                // percent
  std::int64_t ladderScore = 0;  // before the battle
  int ladderChange = 0;
  bool scored = true;                   // a ranked score is shown: in custom rooms perhaps nobody has one
  std::vector<std::uint32_t> titles{};  // that they display: rows of StdTitle

  static PlayerFacts Of(const PROTO_ARENA_LOGIC::TRoleReport& report, int place, std::uint32_t ownCamp);
  static PlayerFacts Of(const LoadingPlayerInfo& player, std::uint32_t ownCamp);
};

// Numbers the teams of each side from 1, for display.
void NumberTeams(std::vector<PlayerFacts>& players);

// A battle's players by side, the own one first. Spectators see the first player's side as their own.
struct PlayerCamps {
  std::vector<PlayerFacts> own, others;

  static PlayerCamps Of(const std::vector<LoadingPlayerInfo>& roster);
  // Where there are no sides: the first half and the second one.
  static PlayerCamps SplitInHalves(const std::vector<LoadingPlayerInfo>& roster);
  void SortByMatchTeam();  // before the battle: keeps teams together
  void SortByMerit();      // during the battle: the best first
};
