#pragma once

#include "localserver/lobby/Player.h"

// The players' bags, for features that need single stacks. Other features use Player::Count, Pay and Give.
namespace localserver::Bag {

// Each item has one stack, and another for each expiry time.
struct Stack {
  std::uint32_t id = 0, item = 0;
  std::int64_t count = 0;
  std::uint32_t due = 0;  // expiry in Unix time; 0: never
};
PROTO_ITEMPACK::stItem RecordOf(const Stack& stack);

std::vector<Stack> All(const Player& player);           // oldest first
Stack Find(const Player& player, std::uint32_t stack);  // refuses stacks of other players
std::int64_t Count(const Player& player, std::uint32_t item);

void Add(const Player& player, const ItemCount& what);
void Take(const Player& player, const ItemCount& what);  // from the oldest stacks; the player must have enough
void Take(const Player& player, const Stack& stack, std::int64_t count);

}  // namespace localserver::Bag
