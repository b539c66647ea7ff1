#pragma once

#include "rules/lobby/NameLength.h"

#include <array>
#include <string>
#include <string_view>

namespace localserver {

// Checks names that players choose. Other players see them, so they may contain no colour codes, no invisible or
// direction-changing characters, and no forbidden words.

// Returns the name without surrounding blanks. Refuses invalid ones; the caller checks whether the name is taken.
std::string CheckName(std::string_view typed, int longest = kLongestName);
// The same for names of players and guilds, which must not seem to be the game's own: data/texts/reserved_names.txt.
std::string CheckPublicName(std::string_view typed);
bool IsReserved(std::string_view name);
// How a name looks, in two ways. Names that share one can be mistaken for each other: they differ only in their case,
// or in letters that look the same, such as Latin and Cyrillic "a".
std::array<std::string, 2> LooksOf(const std::string& name);

// Whether the name is neither empty nor too long.
inline bool HasNameLength(std::string_view name, int longest = kLongestName) {
  return !name.empty() && NameLength(name) <= longest;
}
bool HasBadWord(std::string_view text);
std::string WithoutCodes(std::string_view name);  // without colour codes and characters that names can't have
// The visible part: without invisible characters, changes of direction, and marks that would cover other lines.
std::string VisiblePart(std::string_view text);

}  // namespace localserver
