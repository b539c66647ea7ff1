#pragma once

#include "tables/helpers.h"

#include <cstdint>
#include <span>
#include <vector>

struct StdPageant;
struct StdPageantserveraward;

// The contest's places come in brackets (StdPageant), each with the points that it asks for. In the order of their
// points, each player's place is the larger of "one after the previous player" and "the first place of the best bracket
// whose points they have". So places at the top stay free until a player has earned them. The game shows its list by
// these rules, and the server pays by them.
std::vector<std::uint32_t> PageantPlaces(std::span<const std::uint32_t> points);  // the best first; 0: too few for any

// Places below all brackets have the last one's reward. Null: no place, no reward.
const StdPageant* PageantBracket(std::uint32_t place);

std::vector<const StdPageantserveraward*> PageantWay();  // what all reach together, in the order of its marks

std::vector<ItemCount> PageantRewards(const MetaDataBase& row);  // of any of the contest's tables

// The items that are worth points: for a battle, for a victory, and for the first victory of a day.
std::vector<std::int32_t> PageantItems();
