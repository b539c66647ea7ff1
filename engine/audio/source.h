#pragma once

#include "engine/audio/mixer.h"
#include "engine/component.h"

namespace engine {

// Plays sound from its node's place, softer with distance; `spatial` 0 plays it as it is.
class AudioSource : public Component {
public:
  static constexpr std::string_view kName = "AudioSource";
  std::shared_ptr<const SoundClip> clip;
  float volume = 1, pitch = 1, spatial = 1;
  float minDistance = 1, maxDistance = 500;  // full volume up to the first; no softer beyond the second
  bool loop = false, playOnAwake = false;
  static void Describe(auto& v) {
    v("clip", &AudioSource::clip);
    v("volume", &AudioSource::volume);
    v("pitch", &AudioSource::pitch);
    v("spatial", &AudioSource::spatial);
    v("minDistance", &AudioSource::minDistance);
    v("maxDistance", &AudioSource::maxDistance);
    v("loop", &AudioSource::loop);
    v("playOnAwake", &AudioSource::playOnAwake);
  }

  void Play();  // from the start
  void Stop();
  bool Playing() const;

  void OnStart() override;
  void OnLateUpdate() override;
  void OnDisable() override { Stop(); }

private:
  Mixer::Tone CurrentTone() const;
  float Doppler();  // higher while it comes nearer, lower while it goes
  Mixer::Voice voice_;
  bool waits_ = false;  // for its clip
  float distance_ = -1, doppler_ = 1;
};

// The position of the player's ears: the node that was enabled last.
class AudioListener : public Component {
public:
  static constexpr std::string_view kName = "AudioListener";
  void OnEnable() override;
};

void RegisterAudioComponents();

}  // namespace engine
