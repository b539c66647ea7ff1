#pragma once

#include "engine/math/types.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Lines of words, as the skin table and the layout files have them.
namespace engine {

// Splits at blanks; text in quotes stays together, with its quotes.
std::vector<std::string_view> SplitWords(std::string_view line);

// "key=value"; a word without "=" is a key alone.
struct KeyValue {
  std::string_view key, value;
};
inline KeyValue SplitPair(std::string_view word) {
  const std::size_t equals = word.find('=');
  if (equals == std::string_view::npos) return {word, {}};
  return {word.substr(0, equals), word.substr(equals + 1)};
}

// "1,2" and "200x60": numbers with one sign between them. Nothing when it is something else.
std::optional<std::vector<float>> ReadNumbers(std::string_view text, char between = ',');

// "200x60", "200x" or "x60"; -1 for what is left out.
std::optional<Vec2> ReadSize(std::string_view text);

// Every line of a text, without its comment ("#" at the start or after a blank) and the blanks at its end.
std::vector<std::string_view> SplitLines(std::string_view text);
std::vector<std::string_view> SplitLines(std::string&& text) = delete;  // the lines would outlive it

}  // namespace engine
