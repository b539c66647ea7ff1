#pragma once

#include "localserver/lobby/Player.h"
#include "rules/crew/MemberRules.h"

#include <algorithm>
#include <cstdint>

namespace localserver {

// How many more people the player's crew can take.
inline std::int64_t CrewRoom(const Player& player) {
  const auto crew = player.db.First<std::int64_t>("SELECT COUNT(*) FROM crew WHERE role = ?", player.role);
  return std::max<std::int64_t>(0, MemberRules::kMostMembers - crew.value_or(0));
}

}  // namespace localserver
