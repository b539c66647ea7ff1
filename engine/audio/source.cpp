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

// Left and right volume. Halves with each doubling of the distance.
Vec2 AudioSource::Gains() const {
  const Ref<AudioListener> ears = Module<Ears>().listener;
  if (!ears || spatial <= 0) return {volume, volume};
  const Vec3 way = Node().Position() - ears->Node().Position();
  const float distance = std::clamp(Length(way), minDistance, std::max(minDistance, maxDistance));
  const float loudness = volume * Lerp(1, minDistance > 0 ? minDistance / distance : 1, spatial);
  const float side = Dot(Normalize(way), ears->Node().Right()) * 0.6f * spatial;
  return {loudness * std::min(1.0f, 1 - side), loudness * std::min(1.0f, 1 + side)};
}

float AudioSource::Doppler() {
  constexpr float kSound = 340, kJump = 200;  // m/s; what is faster was put somewhere else
  const Ref<AudioListener> ears = Module<Ears>().listener;
  if (!ears || spatial <= 0 || Time().delta <= 0) return 1;
  const float distance = Distance(Node().Position(), ears->Node().Position());
  const float before = std::exchange(distance_, distance), speed = (distance - before) / Time().delta;
  const float wanted = before < 0 || std::fabs(speed) > kJump ? 1 : kSound / (kSound + speed * spatial);
  return doppler_ = Lerp(doppler_, wanted, 8 * Time().delta);  // a camera that trembles isn't heard
}

void AudioSource::Play() {
  Stop();
  distance_ = -1, doppler_ = 1;
  const Vec2 gains = Gains();
  voice_ = Module<Mixer>().Play(clip, loop, gains.x, gains.y, pitch);
}

void AudioSource::Stop() {
  if (voice_) Module<Mixer>().Stop(voice_);
  voice_ = {};
}

bool AudioSource::Playing() const { return voice_ && Module<Mixer>().Playing(voice_); }

void AudioSource::OnStart() {
  if (playOnAwake) Play();
}

void AudioSource::OnLateUpdate() {
  if (!voice_) return;
  const Vec2 gains = Gains();
  Module<Mixer>().SetGain(voice_, gains.x, gains.y, pitch * Doppler());
}

void RegisterAudioComponents() {
  RegisterComponent<AudioSource>();
  RegisterComponent<AudioListener>();
}

}  // namespace engine
