/*
 * Cuts text into lines and words and reads numbers and sizes out of the pieces. The lines and
 * words are views into the caller's text, nothing is copied, so that text must outlive them. A
 * piece that is no number makes the whole result empty.
 */
#include "engine/ui/words.h"

#include "base/Number.h"

namespace engine {

// A quote anywhere in a word switches the blanks off as separators: a key="b c" d gives three
// words, the second being key="b c". A quote left open reaches to the end of the line.
std::vector<std::string_view> SplitWords(std::string_view line) {
  std::vector<std::string_view> words;
  for (std::size_t at = line.find_first_not_of(' '); at != std::string_view::npos;
       at = line.find_first_not_of(' ', at)) {
    const std::size_t start = at;
    for (bool quoted = false; at < line.size() && (quoted || line[at] != ' '); ++at)
      if (line[at] == '"') quoted = !quoted;
    words.push_back(line.substr(start, at - start));
  }
  return words;
}

std::optional<std::vector<float>> ReadNumbers(std::string_view text, char between) {
  std::vector<float> numbers;
  for (std::size_t start = 0;;) {
    const std::size_t end = std::min(text.find(between, start), text.size());
    const auto number = ReadNumber<float>(text.substr(start, end - start));
    if (!number) return {};
    numbers.push_back(*number);
    if (end == text.size()) return numbers;
    start = end + 1;
  }
}

std::optional<Vec2> ReadSize(std::string_view text) {
  const std::size_t x = text.find('x');
  // A lone "x" is refused, since it would leave out both lengths.
  if (x == std::string_view::npos || text.size() < 2) return {};
  Vec2 size{-1, -1};
  for (const auto& [part, value] : {std::pair(text.substr(0, x), &size.x), std::pair(text.substr(x + 1), &size.y)}) {
    if (part.empty()) continue;
    const auto number = ReadNumber<float>(part);
    // Negative lengths are refused, as -1 marks one left out.
    if (!number || *number < 0) return {};
    *value = *number;
  }
  return size;
}

std::vector<std::string_view> SplitLines(std::string_view text) {
  std::vector<std::string_view> lines;
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find('\n', start), text.size());
    std::string_view line = text.substr(start, end - start);
    bool quoted = false;
    for (std::size_t i = 0; i < line.size(); ++i) {
      if (line[i] == '"') quoted = !quoted;
      // So color=#fff keeps its "#", and "a # b" is cut to "a".
      if (line[i] == '#' && !quoted && (i == 0 || line[i - 1] == ' ') && (i + 1 == line.size() || line[i + 1] == ' ')) {
        line = line.substr(0, i);
        break;
      }
    }
    // In a blank line nothing is found, and npos + 1 wraps to 0: the line stays in the list,
    // empty.
    lines.push_back(line.substr(0, line.find_last_not_of(" \t\r") + 1));
    start = end + 1;
  }
  return lines;
}

}  // namespace engine
