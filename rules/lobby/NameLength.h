#pragma once

#include "base/Utf8.h"

#include <string_view>

// The length of names that players choose, for the game and the server. Letters of all alphabets count 1, and marks
// above and below them, as in Thai, nothing. Chinese characters and others of their width count 2, as does a question
// mark.
constexpr int kLongestName = 14;

constexpr bool IsMarkOfLetter(char32_t c) {
  return (c >= 0x0300 && c <= 0x036F) || c == 0x0E31 || (c >= 0x0E34 && c <= 0x0E3A) || (c >= 0x0E47 && c <= 0x0E4E);
}

inline int NameLength(std::string_view name) {
  constexpr char32_t kFirstWide = 0x2E80;
  int length = 0;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t letter = NextCharacter(name, at);
    length += letter >= kFirstWide || letter == '?' ? 2 : IsMarkOfLetter(letter) ? 0 : 1;
  }
  return length;
}
