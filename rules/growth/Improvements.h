#pragma once

#include "rules/growth/VehicleSetup.h"

// What players read in one word, such as "Damage" (StdPropShow), stands in battles for several properties: weapons have
// one for each of their kinds. Adds a share of ten-thousandths to all of these; a gain makes reloads shorter. A
// property that stands for itself is added as it is.
void Improve(FightShares& shares, PropertySource from, std::uint32_t word, std::int32_t tenThousandths, int slot = 0);

constexpr std::uint32_t kDamageWord = 4104;
std::span<const std::uint32_t> PropertiesOf(std::uint32_t word);  // none: it stands for itself
