#pragma once

#include "engine/assets/asset.h"
#include "engine/audio/live_sound.h"

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

namespace engine {

class Engine;

// Mixes up to 32 voices into stereo at 48 kHz. A display's sound device pulls from its own thread; without one each
// frame moves them on, so that sounds end in time on headless runs too.
class Mixer {
public:
  static constexpr int kRate = 48000, kVoices = 32;

  explicit Mixer(Engine& engine);

  struct Voice {  // names one playing sound; 0 is none
    std::uint32_t id = 0;
    explicit operator bool() const { return id != 0; }
  };

  // How a voice sounds. `clear` is 1 from near; less takes the high tones away, as far air does.
  struct Tone {
    float left = 1, right = 1, pitch = 1, clear = 1;
  };
  // When all voices are busy the quietest gives way, loops last.
  Voice Play(std::shared_ptr<const SoundClip> clip, bool loop, Tone tone);
  void Set(Voice voice, Tone tone);
  void Stop(Voice voice);
  bool Playing(Voice voice) const;
  int PlayingCount() const;

  // Pauses all other sounds until `EndAlone`. Null: silence.
  void PlayAlone(std::shared_ptr<const SoundClip> clip, float gain);
  void EndAlone();

  // Is mixed on top of all others, at its own volume, as long as it exists.
  void PlayLive(std::weak_ptr<LiveSound> sound);
  // Receives everything that is played, in mono: the echo canceller of the microphone needs it.
  void CopyTo(std::weak_ptr<LiveSound> listener);

  float volume = 1;     // of everything
  bool paused = false;  // everything but what is just ending; taken over once a frame

  void TakeDevice(bool pulls);         // a device pulls from now on, or no longer
  void Pull(std::span<float> stereo);  // overwrites the samples

private:
  struct Slot {  // without an id but with a clip: stopped, and fades over one more block
    std::uint32_t id = 0;
    std::shared_ptr<const SoundClip> clip;
    double position = 0;  // in sample frames of the clip
    Tone tone;
    float shownLeft = 0, shownRight = 0;
    std::array<float, 2> heard{};  // the last samples, for `clear`
    bool loop = false;
    bool finishes = false;  // had begun before the pause, and isn't cut by it
  };
  Slot* Find(Voice voice);
  static double Step(const Slot& slot);  // sample frames of the clip in one of ours
  static bool InClip(Slot& slot);
  static void Add(Slot& slot, std::span<float> stereo);
  void AddLive(std::span<float> stereo);
  void Limit(std::span<float> stereo);
  void EndFrame(float delta);

  mutable std::mutex lock_;
  std::array<Slot, kVoices> slots_;
  std::optional<Slot> alone_;
  std::vector<std::weak_ptr<LiveSound>> live_;
  std::weak_ptr<LiveSound> listener_;
  std::uint32_t nextId_ = 1;
  float deviceVolume_ = 1, limit_ = 1;
  bool devicePaused_ = false, hasDevice_ = false;
};

}  // namespace engine
