#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <string>
#include <vector>

namespace localserver {

// Leaderboards by time: each player's best time per board, in seconds, or in milliseconds for races. A mode with such
// boards records each success when its battle ends:
//
//   lobby.Part<BestTimes>().Note(BestTimes::Pve(matchMode, difficulty), player.role, result.seconds, vehicle);
class BestTimes {
public:
  explicit BestTimes(Lobby& lobby);

  static std::string Pve(std::uint32_t matchMode, std::uint32_t difficulty);
  static std::string Tower(std::uint32_t level, std::int64_t season);  // each season starts a new one
  static std::string Race(std::uint32_t map);

  void Note(const std::string& board, RoleId role, std::int64_t time, std::uint32_t vehicle);

  struct Time {
    std::uint32_t place = 0;  // from 1; 0: the player has no place
    RoleId role = 0;
    std::uint32_t time = 0, vehicle = 0;
  };
  std::vector<Time> Places(const std::string& board, std::uint32_t from, std::uint32_t to);  // both inclusive
  Time Of(const std::string& board, RoleId role);

private:
  Database& db_;
};

}  // namespace localserver
