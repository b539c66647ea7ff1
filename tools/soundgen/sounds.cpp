/*
 * Combines the synthesizer's tones, noise, filters and fades into short percussive building
 * blocks.
 */
#include "tools/soundgen/sounds.h"

namespace soundgen {

Samples Thud(float seconds, float high, float low, float fall) {
  Samples sound = Tone(seconds, [=](float t) { return low + (high - low) * std::exp(-18 * t); });
  FadeOut(sound, fall);
  return sound;
}

Samples Burst(float seconds, float bright, float fall, unsigned seed) {
  Samples sound = Noise(seconds, seed);
  LowPass(sound, bright);
  FadeOut(sound, fall);
  return sound;
}

Samples Crumbs(float seconds, int count, float bright, unsigned seed) {
  Samples sound(Count(seconds));
  std::minstd_rand random(seed);
  for (int i = 0; i < count; ++i) {
    const float at = float(random() % 1000) / 1000;
    Samples piece = Burst(0.06f, bright * (0.5f + float(random() % 100) / 100), 60, unsigned(random()));
    // Squaring `at` crowds the pieces towards the start, and later ones are quieter. Subtracting
    // 0.1 s leaves room for the last piece of 0.06 s, so `seconds` must exceed 0.1.
    Mix(sound, piece, 1 - 0.7f * at, at * at * (seconds - 0.1f));
  }
  return sound;
}

}  // namespace soundgen
