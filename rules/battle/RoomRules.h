#pragma once

#include "tables/helpers.h"
#include "tables/rows_match.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

// What players may choose for rooms of their own. Server and screens read the same row.

inline constexpr std::uint32_t kRoomGuests = 10;  // number of spectators

// Rooms are teams: the id of the team, as voice channels have it. Players who fight alone have plain numbers.
inline std::string RoomTeamId(std::uint32_t number) { return "R" + std::to_string(number); }

// The sides of a room, and the groups of members without a vehicle: `stTeamMember::unGroup`.
enum CampGroup : std::uint32_t { CAMP_BULE = 0, CAMP_RED = 1, CAMP_WATCH = 2, CAMP_ALL = 3 };

// The rules that are played there, each with its logic map. Rules are EBattleModes.
inline std::vector<ItemCount> RulesOf(const StdCustomMatchConfig& map) {
  return ReadPairs(map, "pattern{}", "StdLogicMapMatch{}", PairRule::StopAtEmptyId);
}

// 0: these rules aren't played there.
inline std::uint32_t LogicMapOf(const StdCustomMatchConfig& map, std::int64_t rules) {
  const std::vector<ItemCount> all = RulesOf(map);
  const auto found = std::ranges::find(all, rules, &ItemCount::id);
  return found == all.end() ? 0 : std::uint32_t(found->count);
}
