/*
 * Keeps named logout steps in one list for the whole run; running them leaves the list intact, so
 * the next logout repeats them.
 */
#include "core/state/LoginClear.h"

#include "base/Guard.h"
#include "core/state/RunDatas.h"

#include <vector>

namespace LoginClear {
namespace {
struct Steps : RunDatas<Steps> {
  std::vector<std::pair<std::string, std::function<void()>>> list;
};
}  // namespace

void Add(std::string name, std::function<void()> step) {
  Steps::Ins().list.emplace_back(std::move(name), std::move(step));
}

void Run() {
  for (const auto& [name, step] : Steps::Ins().list) Guard(name, step);
}

}  // namespace LoginClear
