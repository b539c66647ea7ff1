#pragma once

#include <cstdint>

// Whether players can watch this battle of a friend (PROTO_FRIEND::TFightInfo) or room (PROTO_TEAM::TFightInfo).
// Servers can also name the last battle, or the next.
template <class TFightInfo> bool CanBeWatched(const TFightInfo& fight) {
  constexpr std::uint32_t kRuns = 2;
  return fight.fighting == kRuns && !fight.fightBattleID.empty();
}
