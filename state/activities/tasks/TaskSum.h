#pragma once

#include <algorithm>
#include <cstdint>

// Adds a condition to the `reached` and `needed` of a task that shows the sum of all its conditions. `unit`: how much
// is shown as 1 (TaskData). If only some of them count paid money, the others are counted in cents as well.
template <class Sum> void AddCondition(Sum& sum, std::int64_t reached, std::int64_t needed, std::int64_t unit) {
  const std::int64_t common = std::max(sum.unit, unit);
  sum.reached = sum.reached * (common / sum.unit) + reached * (common / unit);
  sum.needed = sum.needed * (common / sum.unit) + needed * (common / unit);
  sum.unit = common;
}
