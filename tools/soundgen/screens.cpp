/*
 * Builds the sounds of the interface from a table of recipes, each with a name, a loudness and a
 * function that synthesizes the samples when called. Small builders make ticks, bells, clanks and
 * swishes, With lays one sound over another, and Done brings the result to a chosen peak. Done
 * belongs after the layers and echoes of a sound, since mixing more in would change the peak
 * again. The noise seeds are constants or computed from constants, so a recipe gives the same
 * samples each time.
 */
#include "tools/soundgen/sounds.h"

#include <algorithm>
#include <initializer_list>

// Sounds of the user interface: short and soft, since they are played very often.
namespace soundgen {
namespace {

// `at` is the start in seconds, `pitch` is in Hz.
struct Note {
  float at, pitch;
};

// Notes like small bells.
Samples Chime(std::initializer_list<Note> notes, float seconds, float fall) {
  Samples sound;
  for (const auto& [at, pitch] : notes) {
    Samples note = Tone(seconds, [pitch = pitch](float) { return pitch; });
    // Overtones that aren't whole multiples sound like metal. Pitches above kRate / 2 = 16000 Hz
    // would fold back as wrong tones, so notes must stay below about 2960 Hz: the highest here,
    // 2349.3 * 5.4, is about 12690 Hz.
    for (const auto& [part, loud] : {std::pair(2.0f, 0.3f), std::pair(3.01f, 0.12f), std::pair(5.4f, 0.05f)})
      Mix(note, Tone(seconds, [pitch = pitch * part](float) { return pitch; }), loud);
    // The rise takes 1 / 150 s, about 7 ms, which avoids a click but still sounds struck.
    Shape(note, [=](float t) { return std::min(1.0f, t * 150) * std::exp(-fall * t); });
    Mix(sound, note, 0.5f, at);
  }
  return sound;
}

// The noise of moving air, whose pitch changes from `from` to `to`.
Samples Swish(float seconds, float from, float to, unsigned seed) {
  const Samples air = Noise(seconds, seed);
  Samples sound(air.size());
  float low = 0, band = 0;
  for (std::size_t i = 0; i < air.size(); ++i) {
    // `width` sets the filter's centre: halfway from 500 to 2600 Hz it is 1550 Hz, which gives
    // about 0.30. This kind of filter becomes unstable when the value gets large, so pitches must
    // stay well below kRate / 2; 5200 Hz gives about 0.98.
    const float part = float(i) / float(air.size()), width = 2 * std::sin(3.14159f * std::lerp(from, to, part) / kRate);
    low += width * band;
    // Uses the `low` that was just updated; the filter relies on this order. The factor 0.7 is the
    // damping: less would make it whistle, more would let a wider band through.
    band += width * (air[i] - low - 0.7f * band);
    sound[i] = band;
  }
  // Half a sine wave: silent at both ends and loudest in the middle, so swishes can be joined
  // without clicks.
  Shape(sound, [=](float t) { return std::sin(3.14159f * std::min(t / seconds, 1.0f)); });
  return sound;
}

// A tone that drops from 1.6 times `pitch` to `pitch` and halves in about 9 ms, with a short burst
// of noise as its attack. The seed is fixed, so ticks of different pitch share the same attack.
Samples Tick(float pitch) {
  Samples sound = Thud(0.06f, pitch * 1.6f, pitch, 75);
  Mix(sound, Burst(0.015f, 7000, 260, 201), 0.3f);
  return sound;
}

// A short burst of noise for the blow, then one ringing tone for each pitch. The tones make the
// result 0.6 s long, whatever `fall` is.
Samples Clank(std::initializer_list<float> pitches, float fall, unsigned seed) {
  Samples sound = Burst(0.05f, 5200, 90, seed);
  for (const float pitch : pitches) {
    Samples ring = Tone(0.6f, [=](float) { return pitch; });
    // Higher tones die away sooner, as in real metal: with a `fall` of 16, 400 Hz fades at a rate
    // of 17 and 4000 Hz at 26.
    FadeOut(ring, fall + pitch / 400);
    Mix(sound, ring, 0.3f);
  }
  return sound;
}

// Takes `sound` by value and returns it, so that calls can be nested in one expression. The result
// grows if `more` ends later.
Samples With(Samples sound, const Samples& more, float loudness, float at = 0) {
  Mix(sound, more, loudness, at);
  return sound;
}
Samples Done(Samples sound, float peak) {
  Level(sound, peak);
  return sound;
}

Samples Coins() {
  Samples sound;
  // The pitch also serves as the seed, so coins of different pitch get different noise.
  for (const auto& [at, pitch] :
       {Note{0, 2637}, Note{0.05f, 3136}, Note{0.09f, 2794}, Note{0.16f, 3520}, Note{0.22f, 3136}})
    Mix(sound, Clank({pitch, pitch * 1.51f}, 16, unsigned(pitch)), 0.5f, at);
  return Done(sound, 0.4f);
}

// A wheel of fortune: its ticks come faster for a second, as its pointer does, and then ever slower.
Samples Wheel() {
  Samples sound;
  float step = 0.12f;
  for (float at = 0; at < 2.4f; at += step) {
    Mix(sound, Tick(900), 0.7f, at);
    // The step changes before it is added, so the first gap is 0.12 * 0.86 = 0.103 s. From the
    // eighth gap on, the minimum of 0.04 s holds until one second has passed; then each gap is 10
    // % longer than the last.
    step = at < 1 ? std::max(0.04f, step * 0.86f) : step * 1.1f;
  }
  return Done(sound, 0.4f);
}

// A die that rolls and slows down.
Samples Die() {
  Samples sound;
  float at = 0;
  // `step` grows before it is added to `at`, so the first gap is about 0.037 s. The loop ends by
  // time and not by a number of ticks.
  for (float step = 0.035f; at < 0.9f; step *= 1.07f, at += step) Mix(sound, Tick(900), 0.7f, at);
  return Done(sound, 0.4f);
}

Samples Machine(float from, float to) {
  // The second function is a triangle wave: 1 at the start of a period, -1 in the middle. It has
  // more overtones than a sine but is softer than a sawtooth.
  Samples sound = Tone(
      0.7f, [=](float t) { return std::lerp(from, to, std::min(t / 0.7f, 1.0f)); },
      [](float p) { return 2 * std::fabs(2 * p - 1) - 1; });
  Mix(sound, Tone(0.7f, [=](float t) { return std::lerp(from, to, t) * 2.98f; }), 0.25f);
  Mix(sound, Swish(0.7f, 900, 1500, 211), 0.6f);
  Shape(sound, [](float t) { return std::min({1.0f, t * 14, (0.7f - t) * 9}); });
  LowPass(sound, 2600);
  // The hum and the closing thud are levelled separately, so neither changes the other's loudness.
  // The thud starts at 0.62 s, while the hum is still fading, and ends at 0.77 s.
  return With(Done(sound, 0.3f), Done(Thud(0.15f, 240, 110, 28), 0.35f), 1, 0.62f);
}

// The horn at the start and end of battles.
Samples Horn() {
  constexpr float kSeconds = 1.1f;
  Samples sound;
  // Three sawtooth tones with pitches of about 2 : 3 : 4, a fifth and an octave. Each starts 4 %
  // low and slides up within a fraction of a second, like a blown horn.
  for (const auto& [pitch, loud] : {std::pair(196.0f, 0.6f), std::pair(294.0f, 0.45f), std::pair(392.0f, 0.3f)})
    Mix(sound,
        Tone(
            kSeconds, [=](float t) { return pitch * (1 - 0.04f * std::exp(-20 * t)); },
            [](float p) { return 1 - 2 * p; }),
        loud);
  Shape(sound, [](float t) { return std::min({1.0f, t * 16, (kSeconds - t) * 3}); });
  LowPass(sound, 1300);
  // The echoes come after the envelope, which would otherwise cut them off, and before Done,
  // because they can raise the peak. The second one is delayed by about 0.48 s, so the sound lasts
  // about 1.6 s.
  Echo(sound, 0.21f, 0.3f, 2);
  return Done(sound, 0.5f);
}

// A heartbeat with overtones, since small speakers can't play its low part.
Samples Heart() {
  // The second thud is the overtones: for beat(90) it falls from 360 towards 190 Hz, while the
  // first falls from 90 towards 46 Hz.
  const auto beat = [](float pitch) { return With(Thud(0.3f, pitch, 46, 12), Thud(0.2f, pitch * 4, 190, 16), 1); };
  return With(beat(90), beat(80), 0.7f, 0.22f);
}

// The recipes are plain function pointers, so a lambda here can't capture anything.
constexpr Sound kSounds[] = {
    {"battle_tick", -22, [] { return Done(Tick(760), 0.4f); }},
    {"battle_tick_last", -19, [] { return Done(With(Tick(980), Tick(980), 0.7f, 0.12f), 0.5f); }},
    {"battle_horn", -18, Horn},
    {"heart", -13, Heart},
    {"ui_click", -23, [] { return Done(With(Thud(0.07f, 900, 520, 70), Burst(0.02f, 6000, 220, 81), 0.4f), 0.45f); }},
    {"ui_switch", -24, [] { return Done(Tick(1150), 0.35f); }},
    {"targetlock", -27, [] { return Done(Tick(1500), 0.3f); }},
    {"spotted", -17, [] { return Done(With(Tick(560), Tick(560), 0.9f, 0.1f), 0.5f); }},
    {"critical", -20, [] { return Done(With(Thud(0.12f, 900, 300, 30), Tick(1900), 0.6f), 0.45f); }},
    {"broken", -17, [] { return Done(With(Burst(0.18f, 3200, 26, 91), Thud(0.16f, 420, 120, 24), 0.9f), 0.5f); }},
    {"destroyed", -15, [] { return Done(With(Thud(0.3f, 260, 70, 12), Tick(1180), 0.5f, 0.05f), 0.5f); }},
    {"streak", -14, [] { return Done(With(With(Tick(1180), Tick(1480), 0.9f, 0.1f), Tick(1960), 0.9f, 0.2f), 0.5f); }},
    {"kill_arrows", -14,
     [] { return Done(With(With(Tick(880), Tick(1320), 0.9f, 0.07f), Tick(1760), 0.9f, 0.14f), 0.5f); }},
    {"kill_wings", -14,
     [] { return Done(With(With(Tick(1480), Tick(1110), 0.9f, 0.09f), Tick(1480), 0.9f, 0.18f), 0.5f); }},
    {"kill_flames", -14,
     [] { return Done(With(With(Tick(660), Tick(590), 0.9f, 0.08f), Tick(990), 0.9f, 0.2f), 0.5f); }},
    {"kill_crown", -14,
     [] { return Done(With(With(Tick(1050), Tick(1320), 0.9f, 0.12f), Tick(2100), 0.9f, 0.3f), 0.6f); }},
    {"kaijing", -20, [] { return Done(With(Tick(620), Tick(1300), 0.8f, 0.08f), 0.4f); }},  // the scope opens
    {"ui_open", -22,
     [] { return Done(With(Swish(0.26f, 500, 2600, 221), Thud(0.12f, 300, 170, 30), 0.25f, 0.16f), 0.35f); }},
    {"ui_close", -23,
     [] { return Done(With(Swish(0.22f, 2400, 450, 223), Thud(0.1f, 220, 120, 34), 0.25f, 0.14f), 0.3f); }},
    {"ui_go", -20, [] { return Done(Chime({{0, 659.3f}, {0.07f, 987.8f}}, 0.35f, 12), 0.4f); }},
    {"ui_reward", -17,
     [] { return Done(Chime({{0, 784}, {0.06f, 987.8f}, {0.12f, 1174.7f}, {0.2f, 1568}}, 0.8f, 6), 0.45f); }},
    {"ui_pop", -23,  // one of several rewards
     [] { return Done(With(Thud(0.09f, 420, 940, 34), Tick(1560), 0.35f, 0.02f), 0.3f); }},
    {"ui_rare", -16, [] { return Done(Chime({{0, 1174.7f}, {0.05f, 1568}, {0.1f, 2349.3f}}, 0.9f, 5), 0.38f); }},
    {"ui_level", -15,
     [] { return Done(Chime({{0, 523.3f}, {0.09f, 659.3f}, {0.18f, 784}, {0.27f, 1046.5f}}, 0.9f, 5), 0.45f); }},
    {"ui_upgrade", -18,
     [] {
       return Done(With(Clank({392, 587, 932}, 9, 231), Chime({{0, 784}, {0.08f, 1174.7f}}, 0.6f, 8), 0.7f, 0.1f),
                   0.45f);
     }},
    {"ui_break", -20,
     [] { return Done(With(Clank({233, 369}, 14, 233), Crumbs(0.5f, 14, 3200, 235), 0.7f, 0.04f), 0.45f); }},
    {"ui_clank", -20, [] { return Done(With(Clank({311, 523, 877}, 11, 237), Thud(0.2f, 180, 90, 20), 0.7f), 0.45f); }},
    {"ui_machine", -19, [] { return Machine(130, 210); }},
    {"ui_coins", -19, Coins},
    {"ui_cash", -22,
     [] {
       Samples sound;
       // The swishes start 0.055 s apart and last 0.07 s, so they overlap slightly. Each has its
       // own seed, or they would sound like one sound repeated.
       for (int i = 0; i < 5; ++i) Mix(sound, Swish(0.07f, 2600, 5200, 241u + unsigned(i)), 1, 0.055f * float(i));
       return Done(sound, 0.35f);
     }},
    {"ui_medal", -15, [] { return Done(Chime({{0, 1318.5f}, {0.01f, 1975.5f}}, 1.1f, 4), 0.4f); }},
    {"ui_flip", -23, [] { return Done(With(Swish(0.12f, 1200, 4200, 251), Tick(700), 0.8f, 0.09f), 0.35f); }},
    {"ui_chest", -17,
     [] { return Done(With(Thud(0.4f, 160, 62, 11), Clank({247, 411}, 15, 253), 0.6f, 0.02f), 0.5f); }},
    {"ui_wheel", -18, Wheel},
    {"ui_die", -18, Die},
    {"ui_target", -17,
     [] { return Done(With(Burst(0.08f, 3800, 50, 255), Clank({1244, 1865, 2793}, 7, 257), 0.8f), 0.45f); }},
    {"ui_win", -13,
     [] {
       // The last two notes start together, so the tune ends with a chord.
       Samples sound = Chime({{0, 392}, {0.14f, 523.3f}, {0.28f, 659.3f}, {0.42f, 784}, {0.42f, 1046.5f}}, 1.6f, 2.6f);
       Echo(sound, 0.2f, 0.3f, 2);
       return Done(sound, 0.5f);
     }},
    {"ui_lose", -14, [] { return Done(Chime({{0, 392}, {0.2f, 349.2f}, {0.42f, 261.6f}}, 1.3f, 3), 0.45f); }},
};

}  // namespace

std::span<const Sound> ScreenSounds() { return kSounds; }

}  // namespace soundgen
