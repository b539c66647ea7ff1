#pragma once

#include "rules/growth/VehicleSetup.h"

// A word that players read, such as "Damage" (PropWord), is several properties in battles: weapons have one for each
// of their kinds. Adds a share of ten-thousandths to all of these; a gain makes reloads shorter. Other properties are
// added unchanged.
void Improve(FightShares& shares, PropertySource from, std::uint32_t word, std::int32_t tenThousandths, int slot = 0);

std::span<const std::uint32_t> PropertiesOf(std::uint32_t word);  // empty: the word is a property itself
