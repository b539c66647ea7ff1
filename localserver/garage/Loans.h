#pragma once

#include "localserver/garage/Garage.h"

// Vehicles that players have for a while. Nobody can raise or change them.
namespace localserver::Garage {

constexpr std::uint32_t kOver = 1;  // Owned::due of one that must go back

bool IsLent(std::uint32_t vehicle);  // its row is one that nobody keeps
// For so long, in seconds, or so many battles; longer when they have it already.
void Lend(const Player& player, std::uint32_t vehicle, std::uint32_t seconds, std::uint32_t uses);

}  // namespace localserver::Garage
