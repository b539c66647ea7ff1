/*
 * Makes repeatable test sound and measures it. `Speech` builds a voice from a seed, `RoomEcho`
 * adds delayed and reflected copies of a played sound to what a microphone hears, and `Decibels`
 * gives the level of a stretch of samples. A room keeps past samples between calls of `Carry`, so
 * each stream needs its own object.
 */
#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <random>
#include <vector>

inline constexpr std::size_t kSoundSecond = 48000, kSoundPiece = kSoundSecond / 50;  // samples

// Artificial speech: syllables of changing vowels and hisses, with pauses. Mono at 48 kHz, up to half of the maximum
// volume.
inline std::vector<float> Speech(double seconds, unsigned who) {
  constexpr double kRate = 48000;
  constexpr std::array<std::array<double, 3>, 5> kVowels{
      {{730, 1090, 2440}, {530, 1840, 2480}, {270, 2290, 3010}, {570, 840, 2410}, {300, 870, 2240}}};
  std::mt19937 random(who);
  const auto between = [&](double least, double most) {
    return least + (most - least) * double(random() % 10000) / 10000;
  };
  std::vector<float> sound;
  double phase = 0;
  while (double(sound.size()) < seconds * kRate) {
    const auto length = std::size_t(between(0.12, 0.26) * kRate),
               pause = std::size_t((random() % 4 ? 0.03 : between(0.15, 0.4)) * kRate);
    const double pitch = between(0.9, 1.2) * (100 + 25 * (who % 5)), hiss = random() % 3 ? 0.05 : 0.5;
    const auto& vowel = kVowels[random() % kVowels.size()];
    std::array<std::array<double, 2>, 3> past{};
    for (std::size_t i = 0; i < length; ++i) {
      // Counts periods of the voice: at a pitch of 100, a pulse comes every 480 samples. Taking
      // off only the whole period keeps the pitch exact.
      phase += pitch / kRate;
      const bool pulse = phase >= 1;
      phase -= pulse;
      // The hiss is ten times as strong in the first quarter, like a consonant before the vowel.
      const double source = (pulse ? 12 : 0) + between(-hiss, hiss) * (i < length / 4 ? 2 : 0.2);
      double sum = 0;
      for (std::size_t f = 0; f < 3; ++f) {  // each formant is a resonator
        // Has to stay below 1, or the resonance wouldn't die away.
        constexpr double kRing = 0.99;
        const double now = source / double(f + 1) +
                           2 * kRing * std::cos(2 * std::numbers::pi * vowel[f] / kRate) * past[f][0] -
                           kRing * kRing * past[f][1];
        past[f] = {now, past[f][0]};
        sum += now;
      }
      // The half sine lets a syllable begin and end near zero, without clicks; tanh bounds the
      // peaks, whatever the resonators add up to.
      sound.push_back(float(std::tanh(sum * 0.01 * std::sin(std::numbers::pi * double(i) / double(length))) * 0.5));
    }
    sound.resize(sound.size() + pause);
  }
  // Cuts off what the last syllable or pause has too much.
  sound.resize(std::size_t(seconds * kRate));
  return sound;
}

// The volume of a part of a sound; 0 dB is the maximum.
template <class Sound> double Decibels(const Sound& sound, std::size_t from, std::size_t to) {
  // Keeps the logarithm finite: silence or an empty range gives -120 dB. A constant 0.5 gives
  // about -6 dB.
  double sum = 1e-12;
  for (std::size_t i = from; i < to; ++i) sum += double(sound[i]) * double(sound[i]) / double(to - from);
  return 10 * std::log10(sum);
}

// Carries sound through a simulated room to a microphone: directly, and reflected by the walls.
class RoomEcho {
public:
  RoomEcho(float level, double seconds, unsigned room) {
    std::mt19937 random(room);
    const auto begin = std::size_t(seconds * kRate);
    ways_.push_back({begin, level});
    for (int i = 0; i < 40; ++i) {
      const double late = 0.08 * double(random() % 1000) / 1000;  // s
      ways_.push_back(
          {begin + std::size_t(late * kRate), (random() % 2 ? 0.5f : -0.5f) * level * float(std::exp(-late / 0.03))});
    }
    // Silence before the first piece. An echo comes at most 3836 samples after the direct sound
    // and 3841 are kept, so `Carry` never reads before the beginning.
    past_.resize(begin + std::size_t(0.08 * kRate) + 1);
  }
  // Call it with consecutive pieces of equal length.
  void Carry(const std::vector<float>& played, std::vector<float>& heard) {
    past_.insert(past_.end(), played.begin(), played.end());
    const std::size_t now = past_.size() - played.size();
    // Adds to `heard`, which must be at least as long as `played`.
    for (const auto& [late, level] : ways_)
      for (std::size_t i = 0; i < played.size(); ++i) heard[i] += past_[now + i - late] * level;
    past_.erase(past_.begin(), past_.begin() + std::ptrdiff_t(played.size()));
  }

private:
  static constexpr double kRate = 48000;
  struct Way {
    std::size_t late;
    float level;
  };
  std::vector<Way> ways_;
  std::vector<float> past_;
};
