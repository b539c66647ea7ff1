#pragma once

#include <algorithm>
#include <utility>

namespace localserver {

// A burst limit, and a limit per second; any clock can be used.
class RateLimit {
public:
  RateLimit(double most, double second) : most_(most), second_(second), left_(most) {}
  bool Take(double now) {
    left_ = std::min(most_, left_ + second_ * std::max(0.0, now - std::exchange(counted_, now)));
    return left_ >= 1 && left_-- >= 1;
  }

private:
  double most_, second_, left_, counted_ = 0;
};

}  // namespace localserver
