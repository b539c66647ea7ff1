#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_FUEL.h"

#include <cstdint>

// The price of special battles. It regenerates until the tank is full.
namespace localserver::Fuel {

inline std::uint32_t Item() { return MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals); }
inline constexpr std::int64_t kFull = 100, kSeconds = 300;  // seconds per unit

bool Refill(const Player& player);                   // true: the amount has increased
bool Take(const Player& player, std::int64_t cost);  // false: there isn't enough, and nothing is taken
// Gives back what a battle has cost that never took place, or broke off.
void Return(const Player& player, std::int64_t cost, const Source& source = {});
PROTO_FUEL::TSM_FUEL_INFO InfoOf(const Player& player);

}  // namespace localserver::Fuel
