#pragma once

#include <cstdint>

namespace engine {

class Mixer;

// Plays what the mixer mixes, as long as it lives; the mixer must outlive it. On a machine without sound it stays
// silent and leaves one line in the log.
class SoundDevice {
public:
  explicit SoundDevice(Mixer& mixer);
  ~SoundDevice() { Close(); }
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  // Opens the device again if the machine's sound server has restarted, or starts only now. Call it in each frame.
  void Keep();

private:
  void Open();
  void Close();

  Mixer& mixer_;
  std::uint32_t device_ = 0;
  double triedAt_ = 0;  // Clock::Now()
};

}  // namespace engine
