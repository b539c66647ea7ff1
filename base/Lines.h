#pragma once

#include <cstddef>
#include <string>

// Lines of sheets, and texts of servers, contain line breaks as "\n": a backslash and an n.
inline std::string WithLines(std::string text) {
  for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos; ++at) text.replace(at, 2, "\n");
  return text;
}
