#pragma once

#include "rules/growth/VehicleSetup.h"

struct StdScience;

// A word that players read, such as "Damage" (PropWord), is several properties in battles: weapons have one for each
// of their kinds. Adds a share of ten-thousandths to all of these; a gain makes reloads shorter. If it isn't a word but
// a property, that gets the share.
void Improve(FightShares& shares, PropertySource from, std::uint32_t word, double tenThousandths, int slot = 0);
// A value of a row. Words have shares; those of properties are in their own units, so that 200 for
// VehicleProp::HitPoints are 200 points.
void AddValue(FightShares& shares, PropertySource from, std::uint32_t id, double value, int slot = 0);
// All values of a row of StdFightProp.
void ImproveByRow(FightShares& shares, PropertySource from, std::int64_t props, std::int64_t convert);
// What a skill adds to each of its properties (ScienceValues::GetPropertyValue).
void ImproveBySkill(FightShares& shares, PropertySource from, const StdScience& skill, int level);

std::span<const std::uint32_t> PropertiesOf(std::uint32_t word);  // empty: the word is a property itself
