#pragma once

#include <cstdint>

namespace engine {

class Mixer;

// Plays what the mixer mixes, as long as it lives; the mixer must outlive it. On a machine without sound it stays
// silent and leaves one line in the log.
class SoundDevice {
public:
  explicit SoundDevice(Mixer& mixer);
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

private:
  Mixer& mixer_;
  std::uint32_t device_ = 0;
};

}  // namespace engine
