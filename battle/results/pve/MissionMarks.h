#pragma once

#include <cstdint>
#include <string>
#include <utility>

// By what convoys and defences are judged, and the mark that comes of it.

// A sprite for an EPVEStar; null without one.
const char* MarkOf(std::uint32_t star);

// One of the conditions, and the limit that it sets: {"Vehicles lost, at most", "3"}.
std::pair<std::string, std::string> PurposeText(std::uint32_t id, std::uint32_t limit);
