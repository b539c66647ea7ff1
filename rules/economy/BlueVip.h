#pragma once

#include "protocol/PROTO_TENCENTBLUEVIP.h"
#include "rules/economy/Prices.h"
#include "tables/rows_shop.h"

#include <cstdint>

// The paid membership of a game hall, as the server knows it, and its packages (StdBlueDiamond). Some are daily, by the
// member's level and kind; one is given once, and others with military ranks.
namespace BlueVip {

using State = PROTO_TENCENTBLUEVIP::TSM_TENCENTBLUEVIP_REFRESHINFO;

enum class Package : std::int32_t { EveryDay = 1, GreenHand = 2, GrowUp = 3 };
enum class Kind : std::int32_t { Normal = 1, Year = 2, Luxury = 3 };  // kinds of members for a daily package

Items ItemsOf(const StdBlueDiamond& row);
// Each level and each rank has its packages. Of those for yearly, for luxury and for new members, the first row counts.
bool IsListed(const StdBlueDiamond& row);
bool IsTaken(const State& state, const StdBlueDiamond& row);
bool IsFor(const State& state, const StdBlueDiamond& row, std::uint32_t rank);  // taken or not
inline bool CanGet(const State& state, const StdBlueDiamond& row, std::uint32_t rank) {
  return IsFor(state, row, rank) && !IsTaken(state, row) && !ItemsOf(row).empty();
}

}  // namespace BlueVip
