/*
 * Generates and processes sounds as plain arrays of samples, kRate per second. Noise and Tone
 * create samples, and the other functions change them in place, so their order matters: a filter
 * or an echo changes the peak that Level has set. Mix and Echo can make a sound longer, while the
 * others keep its length.
 */
#include "tools/soundgen/synth.h"

#include <algorithm>

namespace soundgen {

Samples Noise(float seconds, unsigned seed) {
  std::minstd_rand random(seed * 977 + 5);
  Samples samples(Count(seconds));
  for (float& sample : samples) sample = float(random() % 20001) / 10000 - 1;
  return samples;
}

Samples Tone(float seconds, const std::function<float(float)>& pitch, const std::function<float(float)>& wave) {
  Samples samples(Count(seconds));
  double phase = 0;
  for (std::size_t i = 0; i < samples.size(); ++i) {
    // Adding up the phase, instead of computing it from the time, keeps the wave free of jumps
    // while the pitch changes. It is a double because rounding errors would add up in long tones.
    phase += double(pitch(float(i) / kRate)) / kRate;
    const auto part = float(phase - std::floor(phase));
    samples[i] = wave ? wave(part) : std::sin(part * 6.2831853f);
  }
  return samples;
}

void LowPass(Samples& samples, float pitch, End end) {
  const float share = 1 - std::exp(-6.2831853f * pitch / kRate);
  float a = 0, b = 0;
  for (int round = end == End::Loops ? 0 : 1; round < 2; ++round)  // for loops, the filter settles in a first round
    for (float& sample : samples) {
      // Two equal filters in a row, which dampen high tones more steeply than one.
      a += share * (sample - a);
      b += share * (a - b);
      if (round) sample = b;
    }
}

void HighPass(Samples& samples, float pitch, End end) {
  // What the low pass removes is what remains here, so a copy must be filtered first.
  Samples low = samples;
  LowPass(low, pitch, end);
  for (std::size_t i = 0; i < samples.size(); ++i) samples[i] -= low[i];
}

void Shape(Samples& samples, const std::function<float(float)>& loudness) {
  for (std::size_t i = 0; i < samples.size(); ++i) samples[i] *= loudness(float(i) / kRate);
}

void Mix(Samples& into, const Samples& what, float loudness, float at) {
  const std::size_t start = Count(at);
  if (into.size() < start + what.size()) into.resize(start + what.size());
  for (std::size_t i = 0; i < what.size(); ++i) into[start + i] += what[i] * loudness;
}

void Echo(Samples& samples, float delay, float loudness, int times) {
  Samples back = samples;
  for (int i = 1; i <= times; ++i) {
    // `back` is filtered again in each round, so the dulling adds up.
    LowPass(back, 2600.0f / float(i));
    // The uneven factor keeps echoes from being evenly spaced: a delay of 0.2 s gives 0.214 s and
    // 0.456 s.
    Mix(samples, back, std::pow(loudness, float(i)), delay * float(i) * (1 + 0.07f * float(i % 3)));
  }
}

void Level(Samples& samples, float peak, float drive) {
  // Starts above 0, so that silence isn't divided by zero.
  float most = 1e-6f;
  for (const float sample : samples) most = std::max(most, std::fabs(sample));
  for (float& sample : samples) sample = peak * std::tanh(sample / most * drive) / std::tanh(drive);
}

void Loudness(Samples& samples, float loud) {
  const float wanted = std::pow(10.0f, loud / 20);
  const Samples dry = samples;
  float gain = 1;
  for (int i = 0; i < 8; ++i) {
    for (std::size_t k = 0; k < dry.size(); ++k) {
      const float sample = dry[k] * gain, most = std::fabs(sample);
      // Up to 0.6 nothing changes; above, the curve bends and stays below 0.98. A sample of 1
      // becomes about 0.9.
      samples[k] = most < 0.6f ? sample : std::copysign(0.6f + 0.38f * std::tanh((most - 0.6f) / 0.38f), sample);
    }
    Samples received = samples;  // deep tones are hardly audible
    HighPass(received, 110);
    const std::size_t window = Count(0.4f);
    double sum = 0, most = 1e-9;
    for (std::size_t k = 0; k < received.size(); ++k) {
      sum += double(received[k]) * double(received[k]);
      if (k >= window) sum -= double(received[k - window]) * double(received[k - window]);
      most = std::max(most, sum);
    }
    // Compression makes the result quieter than the gain alone suggests, so the gain is corrected
    // in several rounds, each starting from `dry`. The limits keep nearly silent sounds from being
    // amplified endlessly.
    gain *= std::clamp(wanted / float(std::sqrt(most / double(window))), 0.25f, 4.0f);
    gain = std::min(gain, 60.0f);
  }
}

void SoftEnds(Samples& samples) {
  const std::size_t count = std::min(samples.size(), Count(0.012f));
  for (std::size_t i = 0; i < count; ++i) samples[samples.size() - 1 - i] *= float(i) / float(count);
}

}  // namespace soundgen
