#pragma once

#include <cstdint>

struct StdDouble;

// Cards that improve what battles pay. Players buy one for the next mission or floor of the tower; others are rewards,
// such as for one mission at one difficulty.
namespace MissionCards {

// `mode` (an EMatchMode) and `difficulty` of a battle, 0 in the tower, which has none. Mode 0: whether the card counts
// in all battles.
bool CountsIn(const StdDouble& card, std::uint32_t mode, int difficulty);
bool IsForSale(const StdDouble& card);  // before a mission

}  // namespace MissionCards
