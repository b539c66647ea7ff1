#pragma once

#include "rules/economy/Prices.h"

namespace localserver {

class Lobby;

// Random contents: crates, rewards, draws. A row of StdDropGroup lists kinds of items, and the rows of StdDrop with its
// number have the items of each kind.
namespace Drops {

// The content of `times` crates, each item once. Nothing if there is no such row.
std::optional<Items> Draw(Lobby& lobby, std::int64_t group, std::int64_t times = 1);

}  // namespace Drops
}  // namespace localserver
