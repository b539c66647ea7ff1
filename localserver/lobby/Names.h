#pragma once

#include <string>
#include <string_view>

namespace localserver {

// Checks names that players choose. Other players see them, so they may contain no colour codes, no invisible or
// direction-changing characters, and no forbidden words.

constexpr int kLongestName = 14;  // letters; twice as many when they are Cyrillic. Chinese ones count double

// Refuses (`Refused`) what can't be one. Whether it is taken is the caller's question.
void CheckName(std::string_view name, int longest = kLongestName);

// Whether it is neither empty nor too long.
bool HasNameLength(std::string_view name, int longest = kLongestName);
bool HasBadWord(std::string_view text);
std::string WithoutCodes(std::string_view name);  // the rest of it, when it has what names can't have
// Without what isn't seen, turns the rest around, or would be drawn over other lines.
std::string SeenPart(std::string_view text);

}  // namespace localserver
