#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <vector>

namespace localserver {

// Rankings that begin anew each Monday, by the ids of their rows in StdRank. What a mode brings is added up:
//
//   lobby.Part<WeekScores>().Add(36, player.role, points);
class WeekScores {
public:
  explicit WeekScores(Lobby& lobby);

  void Add(std::uint32_t board, RoleId role, std::int64_t points);

  struct Place {
    std::uint32_t place = 0;  // from 1 on; 0: he has none
    RoleId role = 0;
    std::uint32_t points = 0;
  };
  std::vector<Place> Places(std::uint32_t board, std::uint32_t from, std::uint32_t to) const;  // of this week, both included
  Place Of(std::uint32_t board, RoleId role, std::int64_t week) const;

  std::vector<std::pair<std::uint32_t, Place>> TakeEnded(RoleId role);  // where he stood in past weeks, by board; once each

private:
  Lobby& lobby_;
};

}  // namespace localserver
