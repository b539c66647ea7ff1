#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>
#include <optional>
#include <string>

class AVehicle;

// What players get instead of an item, or a vehicle, that they already own. Nothing if they don't, or can't get it
// again.
std::optional<ItemCount> InsteadOf(std::uint32_t item);
std::optional<ItemCount> InsteadOf(const AVehicle& vehicle);
// "Another one brings 6000 silver"; empty for nothing.
std::string AnotherOneBrings(const std::optional<ItemCount>& instead);

// The rewards as the player gets them.
Items AsReceived(Items rewards);
