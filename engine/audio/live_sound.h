#pragma once

#include <algorithm>
#include <deque>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

// Sound that is generated while it plays, such as voices: mono, at the mixer's rate. One thread adds samples, another
// one takes them.
class LiveSound {
public:
  void Add(std::span<const float> samples) {
    std::scoped_lock hold(lock_);
    samples_.insert(samples_.end(), samples.begin(), samples.end());
  }
  // The oldest samples, at most this many.
  std::vector<float> Take(std::size_t most) {
    std::scoped_lock hold(lock_);
    const auto end = samples_.begin() + std::ptrdiff_t(std::min(most, samples_.size()));
    std::vector<float> taken(samples_.begin(), end);
    samples_.erase(samples_.begin(), end);
    return taken;
  }
  std::size_t Waiting() const {
    std::scoped_lock hold(lock_);
    return samples_.size();
  }

private:
  mutable std::mutex lock_;
  std::deque<float> samples_;
};

}  // namespace engine
