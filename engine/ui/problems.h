#pragma once

#include "base/Format.h"

#include <string>
#include <vector>

namespace engine {

// What the game was asked to show and can't: a layout file that can't be read, a widget name that doesn't exist, an
// effect without a template. The game continues; tests expect the list to be empty: Module<UiProblems>().
class UiProblems {
public:
  void Add(std::string problem);  // once each, and into the log
  template <class... A> void Add(std::string_view text, const A&... args) { Add(Format(text, args...)); }
  const std::vector<std::string>& All() const { return all_; }
  std::string Text() const;  // one a line
  void Clear() { all_.clear(); }

private:
  std::vector<std::string> all_;
};

}  // namespace engine
