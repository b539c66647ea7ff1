#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <ranges>

// Chooses one of several options, each as often as its weight says. `draw` gets the sum of all weights, and returns a
// random number below it. Returns the end if no option has a weight.
//
//   const auto prize = ChooseByWeight(prizes, &Prize::weight, [&](std::uint64_t sum) { return random() % sum; });
template <std::ranges::forward_range Options, class Weight, class Draw>
auto ChooseByWeight(const Options& options, Weight weight, Draw draw) {
  const auto weightOf = [&weight](const auto& option) { return std::int64_t(std::invoke(weight, option)); };
  std::int64_t sum = 0;
  for (const auto& option : options) sum += weightOf(option);
  if (sum <= 0) return std::ranges::end(options);
  auto left = std::int64_t(draw(std::uint64_t(sum)));
  return std::ranges::find_if(options, [&](const auto& option) { return (left -= weightOf(option)) < 0; });
}
