#pragma once

#include "localserver/lobby/Lobby.h"

// The players' vehicles, by the ids of their rows.
namespace localserver::Garage {

struct Owned {
  std::uint32_t vehicle = 0, rank = 1;
  bool ownPaints = true, theme = true;  // what it shows: paints of single weapons, and a theme over all of it
};

std::vector<Owned> All(const Player& player);
bool Add(const Player& player, std::uint32_t vehicle);  // false when he has it
void AddOfRank(const Player& player, std::uint32_t rank);  // what a new military rank brings

// What he drives into battle. Without a wish his first one; refused when it isn't his.
Owned Chosen(const Player& player, std::uint32_t wish);

}  // namespace localserver::Garage
