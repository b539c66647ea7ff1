/*
 * Collects the texts of problems in the order in which they came; a text already in the list is
 * neither stored nor logged again.
 */
#include "engine/ui/problems.h"

#include "engine/log.h"

#include <algorithm>

namespace engine {

void UiProblems::Add(std::string problem) {
  if (std::ranges::find(all_, problem) != all_.end()) return;
  LogWarning("{0}", problem);
  all_.push_back(std::move(problem));
}

std::string UiProblems::Text() const {
  std::string text;
  for (const std::string& problem : all_) text += problem + "\n";
  return text;
}

}  // namespace engine
