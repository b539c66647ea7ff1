#pragma once

#include "ui/language/StringMessageLoc.h"

// Whether there is a text with this id, in either of the language's files.
inline bool HasText(std::string_view id) { return L(id) != id; }

// The text with this id, or `fallback` if there is none.
inline std::string TextOr(std::string_view id, std::string fallback) {
  std::string text = L(id);
  return text == id ? fallback : text;
}
