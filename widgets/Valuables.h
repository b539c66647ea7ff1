#pragma once

#include "base/Format.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

// For the question before players give up many things at once: a line for each kind that they may want to keep, with
// its count, such as "\n12 with three stars or more\n2 with skills". Empty if there are none.
template <class T>
std::string Valuables(const std::vector<T>& chosen, const auto& kinds) {  // of text IDs and conditions
  std::string lines;
  for (const auto& [text, has] : kinds)
    if (const auto count = std::ranges::count_if(chosen, has)) lines += "\n" + Format(L(text), count);
  return lines;
}
