#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// One object of a layout file; ui/README.md explains the format.
struct LayoutLine {
  std::shared_ptr<const std::string> file;  // for problems
  int number = 0;                           // of the line, from 1
  std::string name;
  std::vector<std::string> kinds;  // "cell+toggle" are two
  std::vector<std::string> words;
  std::optional<std::string> text;  // without the quotes
  std::vector<std::string> tweens;  // the text after each "~"
  std::vector<LayoutLine> children;
};

// What is wrong goes to the problem list with its line; the rest is kept. Nothing without a root.
std::optional<LayoutLine> ParseLayout(std::string_view text, std::string place);

}  // namespace engine
