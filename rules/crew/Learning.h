#pragma once

#include <algorithm>
#include <cstdint>

// The level and experience of a crew member or commander.
struct Learning {
  int level = 1;
  std::int64_t exp = 0;  // since that level
};

// `expAfter` returns the experience from a level to the next one; 0: it is the highest.
template <class F> Learning Learned(Learning now, std::int64_t more, const F& expAfter) {
  now.exp += more;
  std::int64_t step = expAfter(now.level);
  for (; step > 0 && now.exp >= step; step = expAfter(now.level)) {
    now.exp -= step;
    ++now.level;
  }
  if (step == 0) now.exp = 0;
  return now;
}

template <class F> std::int64_t ExpToHighest(const Learning& now, const F& expAfter) {
  std::int64_t missing = -now.exp;
  for (int level = now.level; const std::int64_t step = expAfter(level); ++level) missing += step;
  return std::max<std::int64_t>(0, missing);
}
