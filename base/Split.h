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
