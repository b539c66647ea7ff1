#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

// The conditions by which convoys and defences are rated, and the rating.

// A sprite for an EPVEStar; null without one.
const char* MarkOf(std::uint32_t star);
std::string_view MarkEffectOf(std::uint32_t star);  // the object of the layout that plays when the mark appears

// One of the conditions, and its limit, or what was reached, with the unit: {"Vehicles lost, at most", "3"}.
std::pair<std::string, std::string> PurposeText(std::uint32_t id, std::uint32_t value);
