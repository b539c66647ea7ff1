#pragma once

#include "rules/growth/VehicleSetup.h"

struct StdScience;

// A word that players read, such as "Damage" (PropWord), is several properties in battles: weapons have one for each
// of their kinds. Adds a share of ten-thousandths to all of these; a gain makes reloads shorter. Other properties are
// added unchanged.
void Improve(FightShares& shares, PropertySource from, std::uint32_t word, std::int32_t tenThousandths, int slot = 0);
// The same for all values of a row of StdFightProp.
void ImproveByRow(FightShares& shares, PropertySource from, std::int64_t props, std::int64_t convert);
// The same for a skill that adds to a property (ScienceValues::GetPropertyValue).
void ImproveBySkill(FightShares& shares, PropertySource from, const StdScience& skill, int level);

std::span<const std::uint32_t> PropertiesOf(std::uint32_t word);  // empty: the word is a property itself
