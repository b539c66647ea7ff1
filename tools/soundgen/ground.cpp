// Sounds of mines, smoke, fire, decoys and supplies, and the signals of races.
#include "tools/soundgen/sounds.h"

#include <algorithm>

namespace soundgen {
namespace {

// The burst is the cartridge opening; the hiss is at full strength after 0.07 s and then fades
// slowly.
Samples Hiss() {
  Samples sound = Noise(2.2f, 301);
  HighPass(sound, 900);
  LowPass(sound, 5200);
  Shape(sound, [](float t) { return std::min(1.0f, t * 14) * std::exp(-1.5f * t); });
  Mix(sound, Burst(0.3f, 1800, 14, 303), 0.7f);
  Level(sound, 0.6f, 1.2f);
  return sound;
}

Samples Flames() {
  Samples sound = Noise(2.4f, 311);
  LowPass(sound, 620);
  // Forty random numbers, used at 16 per second. They last 2.5 s, a little longer than the sound,
  // and the limit on the index guards the end of the table.
  const Samples flicker = Noise(40.0f / kRate, 313);
  Shape(sound, [&](float t) {
    const float gust = 0.75f + 0.25f * flicker[std::min<std::size_t>(flicker.size() - 1, std::size_t(t * 16))];
    return std::min(1.0f, t * 6) * gust * std::exp(-0.9f * t);
  });
  // The crackle gets its own start at 0.15 s, when the flames are already near their full volume.
  Mix(sound, Crumbs(2.0f, 60, 4200, 317), 0.22f, 0.15f);
  Level(sound, 0.75f, 1.4f);
  return sound;
}

Samples Pop() {
  Samples sound = Burst(0.5f, 3600, 16, 321);
  Mix(sound, Thud(0.2f, 260, 120, 22), 0.6f);
  Level(sound, 0.6f, 1.2f);
  return sound;
}

// Unlike the function of this name for battles, it takes a pitch for every beep. The length leaves
// 0.15 s after the last interval, so the last beep of 0.12 s fits. With `apart` 0.11 neighbours
// overlap by 0.01 s, where the first is already fading.
Samples Beeps(std::initializer_list<float> pitches, float apart) {
  Samples sound(Count(apart * float(pitches.size()) + 0.15f));
  for (float at = 0; const float pitch : pitches) {
    Samples beep = Tone(0.12f, [=](float) { return pitch; });
    Shape(beep, [](float t) { return std::min({1.0f, t * 200, (0.12f - t) * 60}); });
    Mix(sound, beep, 0.5f, at);
    at += apart;
  }
  Level(sound, 0.55f);
  return sound;
}

Samples Clank() {
  Samples sound = Thud(0.5f, 190, 80, 15);
  // Two high tones over the thud make it sound like metal; they fade within a fraction of a
  // second.
  for (const float pitch : {880.0f, 1430.0f}) {
    Samples ring = Tone(0.4f, [=](float) { return pitch; });
    FadeOut(ring, 18);
    Mix(sound, ring, 0.12f);
  }
  Mix(sound, Crumbs(0.4f, 8, 2200, 331), 0.2f, 0.08f);
  Level(sound, 0.6f, 1.2f);
  return sound;
}

// Rising pitches announce something good or ready, and falling ones the end of a race. Repeated
// pitches warn.
constexpr Sound kSounds[] = {
    {"hiss", -17, Hiss},
    {"flames", -15, Flames},
    {"decoy", -16, Pop},
    {"mine_laid", -17, Clank},
    {"mine_near", -12, [] { return Beeps({1250, 1250, 1250}, 0.16f); }},
    {"mine_ready", -16, [] { return Beeps({620, 930}, 0.11f); }},
    {"arena_voice_foundane", -15,
     [] { return Beeps({880, 1174.7f}, 0.1f); }},  // a teammate has spotted the first enemy
    {"race_start", -15, [] { return Beeps({330, 440, 550}, 0.14f); }},
    {"race_finish", -13, [] { return Beeps({523.25f, 659.25f, 783.99f, 1046.5f}, 0.13f); }},
    {"race_over", -14, [] { return Beeps({392, 329.63f, 261.63f}, 0.2f); }},
    {"race_back", -14, [] { return Beeps({330, 330, 330}, 0.22f); }},
    {"pick_up", -17, [] { return Beeps({523.25f, 659.25f, 783.99f}, 0.09f); }},
};

}  // namespace

std::span<const Sound> GroundSounds() { return kSounds; }

}  // namespace soundgen
