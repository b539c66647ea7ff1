#pragma once

#include "base/Utf8.h"

#include <string_view>

// The length of names that players choose, for the game and the server. Letters of all alphabets count 1; Chinese
// characters and others of their width count 2, as does a question mark.
constexpr int kLongestName = 14;

inline int NameLength(std::string_view name) {
  constexpr char32_t kFirstWide = 0x2E80;
  int length = 0;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = NextCharacter(name, at);
    length += letter >= kFirstWide || letter == '?' ? 2 : 1;
  }
  return length;
}
