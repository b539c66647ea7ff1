#pragma once

#include <memory>
#include <span>

// Takes out of the microphone's sound what comes from the own loudspeakers, or the others would hear themselves. How
// late that is, it finds out by itself.
class EchoCanceller {
public:
  EchoCanceller();
  ~EchoCanceller();
  // Both of the same moment and length: whole hundredths of a second, mono at 48 kHz.
  void Clean(std::span<float> said, std::span<const float> played);

private:
  struct Work;
  std::unique_ptr<Work> work_;
};
