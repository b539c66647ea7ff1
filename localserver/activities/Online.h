#pragma once

#include "localserver/lobby/Lobby.h"

#include <cstdint>

namespace localserver {

// How long players have been online, in whole minutes: today (Period::Day), this week (Period::Week) or ever.
//
//   lobby.Part<Online>().Minutes(player, Period::Day)
class Online {
public:
  explicit Online(Lobby& lobby);
  std::int64_t Minutes(const Player& player, Period period) const;

private:
  void Count(const Player& player) const;  // adds a minute
};

}  // namespace localserver
