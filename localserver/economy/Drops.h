#pragma once

#include "rules/economy/Prices.h"

namespace localserver {

class Lobby;

// Whatever holds things by chance: crates, rewards, draws. A row of StdDropGroup names kinds of what lies in it, and
// the rows of StdDrop with its number tell what belongs to each kind.
namespace Drops {

// What is in so many of them, each item once. Nothing when there is no such row.
std::optional<Items> Draw(Lobby& lobby, std::int64_t group, std::int64_t times = 1);

}  // namespace Drops
}  // namespace localserver
