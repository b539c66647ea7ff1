#pragma once

#include <algorithm>
#include <map>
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

// A limit of its own for each key, such as a player.
template <class Key> class RateLimits {
public:
  RateLimits(double most, double second) : limit_(most, second) {}
  bool Take(const Key& key, double now) { return limits_.try_emplace(key, limit_).first->second.Take(now); }
  void Reset(const Key& key) { limits_.erase(key); }

private:
  const RateLimit limit_;
  std::map<Key, RateLimit> limits_;
};
