#pragma once

#include <memory>
#include <span>

// Removes the sound of the player's own loudspeakers from the microphone's, so that others don't hear themselves. With
// Debian 12's library, echoes that come more than 120 ms later stay.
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
