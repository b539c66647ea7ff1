#pragma once

#include <string>
#include <string_view>

namespace localserver {

// Names that players give themselves and what is theirs. They stand on other players' screens, so they have no codes
// for colours and nothing that isn't seen or turns the rest around, and none of the words that nobody may write.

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
