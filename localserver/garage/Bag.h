#pragma once

#include "localserver/lobby/Player.h"

// The players' bags, for features that need single stacks. All others use Player::Has, Pay and Give.
namespace localserver::Bag {

// Each item has one, and another for every time at which some of it expires.
struct Stack {
  std::uint32_t id = 0, item = 0;
  std::int64_t count = 0;
  std::uint32_t due = 0;  // Unix time; 0: for good
};

std::vector<Stack> All(const Player& player);           // the oldest first
Stack Find(const Player& player, std::uint32_t stack);  // refused when it isn't theirs
std::int64_t Count(const Player& player, std::uint32_t item);

void Add(const Player& player, const ItemCount& what);
void Take(const Player& player, const ItemCount& what);  // from the oldest stacks; they have as many
void Take(const Player& player, const Stack& stack, std::int64_t count);

}  // namespace localserver::Bag
