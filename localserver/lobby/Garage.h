#pragma once

#include "battle/rules/VehicleSetup.h"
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


// All that makes it strong, as its owner has brought it.
VehicleSetup SetupOf(const Player& player, const Owned& vehicle);

// Its four parts are raised apart from it. The player's screens are told.
void SetRank(const Player& player, std::uint32_t vehicle, std::uint32_t rank);
void SetPart(const Player& player, std::uint32_t vehicle, int part, std::uint32_t rank);  // 1 to 4

}  // namespace localserver::Garage
