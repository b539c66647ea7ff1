#pragma once

#include <algorithm>
#include <utility>

// A burst limit, and a limit per second; any clock can be used.
class RateLimit {
public:
  RateLimit(double most, double second) : most_(most), second_(second), left_(most) {}
  bool Take(double now, double count = 1) {
    left_ = std::min(most_, left_ + second_ * std::max(0.0, now - std::exchange(counted_, now)));
    if (left_ < count) return false;
    left_ -= count;
    return true;
  }

private:
  double most_, second_, left_, counted_ = 0;
};
