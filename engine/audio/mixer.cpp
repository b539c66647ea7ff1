/*
 * Mixes sounds into interleaved stereo blocks and limits their peaks. `Play`, `Set` and `Stop`
 * change only the slots, and `Pull`, called by the sound device, reads the clips, glides to the
 * new gains and moves the positions on. `EndFrame` hands `volume` and `paused` over to the fields
 * that `Pull` reads, and without a device it moves the positions itself. These threads meet at
 * `lock_`; `Find`, `Add`, `AddLive` and `Limit` expect the caller to hold it.
 */
#include "engine/audio/mixer.h"

#include "engine/engine.h"

#include <algorithm>
#include <cmath>

namespace engine {

Mixer::Mixer(Engine& engine) {
  engine.At(Phase::Sound, [this, &engine] { EndFrame(engine.time.delta); });
}

Mixer::Voice Mixer::Play(std::shared_ptr<const SoundClip> clip, bool loop, Tone tone) {
  if (!clip || clip->samples.empty() || clip->channels < 1 || clip->rate < 1) return {};
  std::scoped_lock hold(lock_);
  // A free slot ranks at -1 and a stopped one at -0.5. A short sound with gains 0.3 and 0.2 ranks
  // at 0.5, and a loop with the same gains at 100.5. The lowest is overwritten, even if it is
  // louder than the new sound.
  const auto loudness = [](const Slot& slot) {
    constexpr float kLoop = 100;  // more than any short sound: nobody would start the music again
    return slot.id ? slot.tone.left + slot.tone.right + (slot.loop ? kLoop : 0) : slot.clip ? -0.5f : -1;
  };
  Slot& slot = *std::ranges::min_element(slots_, {}, loudness);
  slot = {.id = nextId_++,
          .clip = std::move(clip),
          .tone = tone,
          .shownLeft = tone.left,
          .shownRight = tone.right,
          .loop = loop};
  return {slot.id};
}

Mixer::Slot* Mixer::Find(Voice voice) {
  const auto slot = std::ranges::find(slots_, voice.id, &Slot::id);
  return voice && slot != slots_.end() ? &*slot : nullptr;
}

void Mixer::Set(Voice voice, Tone tone) {
  std::scoped_lock hold(lock_);
  if (Slot* slot = Find(voice)) slot->tone = tone;
}

void Mixer::Stop(Voice voice) {
  std::scoped_lock hold(lock_);
  if (Slot* slot = Find(voice)) {
    slot->id = 0;
    // The clip stays, so that the next `Pull` can glide from the present gains to 0; then it
    // clears the slot.
    slot->tone.left = slot->tone.right = 0;
  }
}

bool Mixer::Playing(Voice voice) const {
  std::scoped_lock hold(lock_);
  return const_cast<Mixer*>(this)->Find(voice) != nullptr;
}

int Mixer::PlayingCount() const {
  std::scoped_lock hold(lock_);
  return int(std::ranges::count_if(slots_, [](const Slot& slot) { return slot.id != 0; }));
}

void Mixer::PlayAlone(std::shared_ptr<const SoundClip> clip, float gain) {
  std::scoped_lock hold(lock_);
  // The slot exists even without a clip, and after the clip has ended: that alone silences the
  // others.
  alone_ = Slot();
  if (clip)
    *alone_ = {.id = nextId_++, .clip = std::move(clip), .tone = {gain, gain}, .shownLeft = gain, .shownRight = gain};
}

void Mixer::EndAlone() {
  std::scoped_lock hold(lock_);
  alone_.reset();
}

void Mixer::PlayLive(std::weak_ptr<LiveSound> sound) {
  std::scoped_lock hold(lock_);
  live_.push_back(std::move(sound));
}
void Mixer::CopyTo(std::weak_ptr<LiveSound> listener) {
  std::scoped_lock hold(lock_);
  listener_ = std::move(listener);
}

void Mixer::TakeDevice(bool pulls) {
  std::scoped_lock hold(lock_);
  hasDevice_ = pulls;
}

void Mixer::Pull(std::span<float> stereo) {
  std::ranges::fill(stereo, 0.0f);
  std::scoped_lock hold(lock_);
  if (alone_) {
    if (alone_->id) Add(*alone_, stereo);
  } else {
    for (Slot& slot : slots_) {
      if (slot.clip && (!devicePaused_ || slot.finishes)) Add(slot, stereo);
      if (!slot.id) slot = {};
    }
  }
  AddLive(stereo);
  Limit(stereo);
  const auto listener = listener_.lock();
  if (!listener) return;
  std::vector<float> mono(stereo.size() / 2);
  for (std::size_t i = 0; i < mono.size(); ++i) mono[i] = (stereo[i * 2] + stereo[i * 2 + 1]) / 2;
  listener->Add(mono);
}

void Mixer::AddLive(std::span<float> stereo) {
  std::erase_if(live_, [](const auto& sound) { return sound.expired(); });
  for (const auto& one : live_) {
    const auto sound = one.lock();
    if (!sound) continue;
    std::size_t at = 0;
    for (const float sample : sound->Take(stereo.size() / 2)) {
      stereo[at] += sample;
      stereo[at + 1] += sample;
      at += 2;
    }
  }
}

// Limiter: lowers the volume at once where samples would clip, and raises it slowly, so that battles don't crackle.
void Mixer::Limit(std::span<float> stereo) {
  constexpr float kRelease = 0.4f;     // s
  constexpr std::size_t kAttack = 64;  // sample frames
  const std::size_t count = stereo.size() / 2;
  float peak = 1;
  for (float& sample : stereo) peak = std::max(peak, std::fabs(sample *= deviceVolume_));
  const float before = limit_, back = Clamp01(float(count) / kRate / kRelease);
  // With 480 frames and a peak of 2, a limit of 1 falls to 0.5 within the first 64 frames. If the
  // next block peaks below 1, `back` is 0.01 / 0.4 = 0.025 and the limit rises to 0.5125, over the
  // whole block.
  limit_ = std::min(1 / peak, Lerp(before, 1, back));
  const std::size_t glide = limit_ < before ? std::min(kAttack, count) : count;
  for (std::size_t i = 0; i < stereo.size(); ++i)
    stereo[i] = Clamp(stereo[i] * Lerp(before, limit_, Clamp01(float(i / 2 + 1) / float(glide))), -1.0f, 1.0f);
}

// A clip at 24000 with pitch 2 gives 0.5 * 2 = 1. The lower bound of 0.01 keeps a pitch of 0 from
// holding a sound forever.
double Mixer::Step(const Slot& slot) { return double(slot.clip->rate) / kRate * std::max(0.01f, slot.tone.pitch); }

// At the end of its clip, a sound loops or ends. Returns whether it still plays.
bool Mixer::InClip(Slot& slot) {
  const double frames = double(slot.clip->samples.size() / std::size_t(slot.clip->channels));
  if (slot.position < frames) return true;
  // One step may pass several rounds: position 2500 in a looping clip of 1000 frames becomes 500.
  if (slot.loop)
    slot.position -= frames * std::floor(slot.position / frames);
  else
    slot = {};
  return slot.clip != nullptr;
}

// Interpolates the gains over the block, so that moving sources don't click.
void Mixer::Add(Slot& slot, std::span<float> stereo) {
  const SoundClip& clip = *slot.clip;
  const std::size_t channels = std::size_t(clip.channels), frames = clip.samples.size() / channels;
  const double step = Step(slot);
  const std::size_t count = stereo.size() / 2;
  for (std::size_t i = 0; i < count; ++i) {
    // `InClip` may have cleared the slot and with it the clip, so nothing after this may touch
    // them.
    if (slot.position >= double(frames) && !InClip(slot)) return;
    const std::size_t at = std::size_t(slot.position), next = at + 1 < frames ? at + 1 : slot.loop ? 0 : at;
    const float part = float(slot.position - double(at)), glide = float(i + 1) / float(count);
    for (std::size_t channel = 0; channel < std::min<std::size_t>(channels, 2); ++channel) {
      const float a = clip.samples[at * channels + channel], b = clip.samples[next * channels + channel];
      // Low-pass filter: with `clear` at 1 the sample passes unchanged; with 0.25 a step from 0 to
      // 1 is heard as 0.25, then 0.4375.
      slot.heard[channel] += (a + (b - a) * part - slot.heard[channel]) * slot.tone.clear;
    }
    stereo[i * 2] += slot.heard[0] * Lerp(slot.shownLeft, slot.tone.left, glide);
    stereo[i * 2 + 1] += slot.heard[channels > 1 ? 1 : 0] * Lerp(slot.shownRight, slot.tone.right, glide);
    slot.position += step;
  }
  slot.shownLeft = slot.tone.left;
  slot.shownRight = slot.tone.right;
}

void Mixer::EndFrame(float delta) {
  std::scoped_lock hold(lock_);
  deviceVolume_ = volume;
  // Only at the start of a pause: sounds that are playing then may end, while loops and sounds
  // started later wait.
  if (paused && !devicePaused_)
    for (Slot& slot : slots_) slot.finishes = slot.id && !slot.loop;
  devicePaused_ = paused;
  if (hasDevice_) return;
  for (Slot& slot : slots_) {
    if (!slot.id) slot = {};
    if (!slot.clip || (devicePaused_ && !slot.finishes)) continue;
    slot.position += Step(slot) * double(delta) * kRate;
    InClip(slot);
  }
}

}  // namespace engine
