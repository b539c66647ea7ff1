#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_FUEL.h"

#include <cstdint>

// What special battles cost. It comes back by itself until the tank is full.
namespace localserver::Fuel {

inline constexpr std::uint32_t kItem = MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals);
inline constexpr std::int64_t kFull = 100, kSeconds = 300;  // from one unit to the next

bool Refill(const Player& player);                   // true: they have more now
bool Take(const Player& player, std::int64_t cost);  // false: they don't have enough, and keep it
PROTO_FUEL::TSM_FUEL_INFO InfoOf(const Player& player);

}  // namespace localserver::Fuel
