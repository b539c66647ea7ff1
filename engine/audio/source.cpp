#include "engine/audio/source.h"

#include "engine/engine.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {
struct Ears {
  Ref<AudioListener> listener;
};
}  // namespace

void AudioListener::OnEnable() { Module<Ears>().listener = this; }

// The volume halves with each doubling of the distance, and high frequencies get lost.
Mixer::Tone AudioSource::CurrentTone() const {
  constexpr float kDull = 60;  // metres beyond `minDistance` at which half of the high frequencies are lost
  const Ref<AudioListener> ears = Module<Ears>().listener;
  if (!ears || spatial <= 0) return {volume, volume, pitch};
  const Vec3 way = Node().Position() - ears->Node().Position();
  const float distance = std::clamp(Length(way), minDistance, std::max(minDistance, maxDistance));
  const float loudness = volume * Lerp(1, minDistance > 0 ? minDistance / distance : 1, spatial);
  const float side = Dot(Normalize(way), ears->Node().Right()) * 0.6f * spatial;
  const float beyond = (distance - minDistance) / kDull * spatial;
  return {loudness * std::min(1.0f, 1 - side), loudness * std::min(1.0f, 1 + side), pitch, 1 / (1 + beyond * beyond)};
}

float AudioSource::Doppler() {
  constexpr float kSound = 340, kJump = 200;  // m/s; a source that moves faster was teleported
  const Ref<AudioListener> ears = Module<Ears>().listener;
  if (!ears || spatial <= 0 || Time().delta <= 0) return 1;
  const float distance = Distance(Node().Position(), ears->Node().Position());
  const float before = std::exchange(distance_, distance), speed = (distance - before) / Time().delta;
  const float wanted = before < 0 || std::fabs(speed) > kJump ? 1 : kSound / (kSound + speed * spatial);
  return doppler_ = Lerp(doppler_, wanted, 8 * Time().delta);  // smoothed, so that a shaking camera isn't audible
}

void AudioSource::Play() {
  Stop();
  distance_ = -1;
  doppler_ = 1;
  waits_ = !clip;
  voice_ = Module<Mixer>().Play(clip, loop, CurrentTone());
}

void AudioSource::Stop() {
  if (voice_) Module<Mixer>().Stop(voice_);
  voice_ = {};
  waits_ = false;
}

bool AudioSource::Playing() const { return voice_ && Module<Mixer>().Playing(voice_); }

void AudioSource::OnStart() {
  if (playOnAwake) Play();
}

void AudioSource::OnLateUpdate() {
  if (waits_ && clip) Play();
  if (!voice_) return;
  Mixer::Tone tone = CurrentTone();
  tone.pitch *= Doppler();
  Module<Mixer>().Set(voice_, tone);
}

void RegisterAudioComponents() {
  RegisterComponent<AudioSource>();
  RegisterComponent<AudioListener>();
}

}  // namespace engine
