#pragma once

#include "localserver/garage/Garage.h"

// Vehicles that players have for a limited time. They can't be upgraded or changed.
namespace localserver::Garage {

constexpr std::uint32_t kOver = 1;  // Owned::due of one that must go back

bool IsLent(std::uint32_t vehicle);  // vehicles of this row are only lent
// For a number of seconds or battles, added to an existing loan.
void Lend(const Player& player, std::uint32_t vehicle, std::uint32_t seconds, std::uint32_t uses);

}  // namespace localserver::Garage
