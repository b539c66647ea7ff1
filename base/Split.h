#pragma once

#include <string_view>
#include <vector>

// The parts of a text between any of the separators, also empty ones; an empty text is one empty part.
template <class F> void ForEachPart(std::string_view text, std::string_view separators, F&& take) {
  while (true) {
    const std::size_t end = text.find_first_of(separators);
    take(text.substr(0, end));
    if (end == text.npos) return;
    text.remove_prefix(end + 1);
  }
}

// The text without the blanks around it.
inline std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\r\n\v\f";
  const std::size_t first = text.find_first_not_of(kBlanks);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}
