// Shots, explosions, collisions and signals. Battles cut them after 2.5 s.
#include "tools/soundgen/sounds.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace soundgen {
namespace {

// A thud with overtones.
Samples Boom(float seconds, float high, float low, float fall) {
  // The pitch falls quickly from `high` towards `low`. From 150 to 62 it is at about 77 after 0.1
  // s. The second function gives the wave for a phase p from 0 to 1, here a sine with its second,
  // third and fifth harmonics.
  Samples sound = Tone(
      seconds, [=](float t) { return low + (high - low) * std::exp(-18 * t); },
      [](float p) {
        const float turn = p * 6.2831853f;
        return 0.6f * std::sin(turn) + 0.35f * std::sin(2 * turn) + 0.3f * std::sin(3 * turn) +
               0.15f * std::sin(5 * turn);
      });
  FadeOut(sound, fall);
  return sound;
}

// Noise between two frequencies, at full volume.
Samples Band(float seconds, float low, float high, float fall, unsigned seed) {
  // The level is set last because the filters and the fade take away different amounts. The
  // callers can then weigh bands of any width against each other with the factor in Mix.
  Samples sound = Noise(seconds, seed);
  LowPass(sound, high);
  HighPass(sound, low);
  FadeOut(sound, fall);
  Level(sound, 1);
  return sound;
}

// A crack, the boom of the barrel or ground, and the distant echo. Most of the energy is in the middle frequencies,
// since small speakers have no bass.
Samples Blast(float seconds, float deep, float bright, unsigned seed) {
  // The fades are divided by the length, so a long blast has the same outline as a short one, only
  // stretched. With `deep` 46 the boom falls from 207 towards about 60.
  Samples sound = Boom(seconds * 0.5f, deep * 4.5f, deep * 1.3f, 9 / seconds);
  Mix(sound, Band(0.09f, 1500, bright * 1.6f, 45, seed), 1.3f);
  // A different seed for each band, since bands of the same noise would rise and fall together.
  Mix(sound, Band(seconds * 0.6f, 180, bright * 0.35f, 9 / seconds, seed + 1), 1.5f);
  Level(sound, 1, 2.2f);
  // The distant part is added after Level, so it isn't pressed together with the crack and the
  // boom. Its fade of 3.6 against their 9 keeps it audible when they are gone.
  Mix(sound, Band(seconds, deep * 2.5f, bright * 0.13f, 3.6f / seconds, seed + 2), 0.35f);
  Echo(sound, 0.23f, 0.4f, 3);
  return sound;
}

Samples Bump() {
  Samples sound = Boom(0.5f, 150, 62, 9);
  Mix(sound, Band(0.3f, 200, 1800, 18, 31), 0.8f);
  // The pitches aren't multiples of each other, so they sound like metal and not like a musical
  // note.
  for (const float pitch : {310.0f, 467.0f, 733.0f}) {  // resonance of the hull
    Samples ring = Tone(0.5f, [=](float) { return pitch; });
    FadeOut(ring, 12);
    Mix(sound, ring, 0.09f);
  }
  Level(sound, 0.85f, 1.8f);
  return sound;
}

Samples TreeFall() {
  // Only a short silent start: Mix lengthens the sound when a part reaches beyond its end.
  Samples sound(Count(0.1f));
  for (const auto& [at, loud] :
       {std::pair(0.0f, 1.0f), std::pair(0.07f, 0.6f), std::pair(0.16f, 0.9f), std::pair(0.3f, 0.4f)})
    Mix(sound, Burst(0.09f, 3800, 55, unsigned(at * 100) + 41), loud, at);  // the trunk breaks
  Samples leaves = Noise(1.3f, 45);
  HighPass(leaves, 1400);
  LowPass(leaves, 5200);
  // The rustle grows for about 0.6 s, holds until 0.75 s and then dies away, while the sine makes
  // it sway about five times a second. As it is mixed in at 0.15 s, it begins to fade at 0.9 s,
  // just after the trunk has landed.
  Shape(leaves, [](float t) {
    return std::min(1.0f, t * 1.6f) * std::exp(-1.6f * std::max(0.0f, t - 0.75f)) * (0.7f + 0.3f * std::sin(t * 31));
  });
  Mix(sound, leaves, 0.55f, 0.15f);
  // The thud and the burst start together: the trunk meets the ground.
  Mix(sound, Thud(0.5f, 95, 46, 8), 1.0f, 0.85f);
  Mix(sound, Burst(0.3f, 1100, 14, 47), 0.9f, 0.85f);
  Level(sound, 0.8f, 1.4f);
  return sound;
}

// `crumbs` sets both the number and the loudness of the falling pieces, but the loudness stops
// growing at 1. So 0.5 gives 12 pieces at 0.25, and 1.8 gives 43 pieces at 0.5.
Samples Hit(float deep, float bright, float crumbs, unsigned seed) {
  Samples sound = Boom(0.7f, deep * 3, deep * 1.2f, 9);
  Mix(sound, Band(0.5f, 220, bright, 11, seed), 1.1f);
  Mix(sound, Crumbs(1.1f, int(crumbs * 24), bright * 0.8f, seed + 3), 0.5f * std::min(crumbs, 1.0f), 0.08f);
  Level(sound, 0.85f, 2);
  return sound;
}

Samples HitWater() {
  Samples sound = Thud(0.5f, 160, 60, 9);
  Samples spray = Noise(1.2f, 61);
  HighPass(spray, 900);
  LowPass(spray, 4200);
  // The spray is at its loudest after about 0.07 s, a little later than the thud of the impact.
  Shape(spray, [](float t) { return std::min(1.0f, t * 14) * std::exp(-3.4f * t); });
  Mix(sound, spray, 1.2f, 0.03f);
  Level(sound, 0.8f, 1.5f);
  return sound;
}

Samples HitVehicle() {
  Samples sound = Hit(62, 3600, 0.5f, 71);
  for (const float pitch : {523.0f, 811.0f, 1277.0f, 1931.0f}) {
    Samples ring = Tone(0.9f, [=](float) { return pitch; });
    // High tones die away sooner, as in struck metal: the fade is 6.7 for 523 and 11.4 for 1931.
    FadeOut(ring, 5 + pitch / 300);
    Mix(sound, ring, 0.12f);
  }
  Level(sound, 0.9f, 1.6f);
  return sound;
}

// A ricocheting round.
Samples Ricochet() {
  Samples sound = Burst(0.3f, 5200, 40, 83);
  // Falls from 2900 to 1640 in 0.3 s, like something that flies away.
  Samples whine = Tone(0.3f, [](float t) { return 2900 - 4200 * t; });
  FadeOut(whine, 12);
  Mix(sound, whine, 0.18f);
  Level(sound, 0.5f, 1.2f);
  return sound;
}

// A rocket engine: a hiss that starts quickly, and a low roar.
Samples Rocket(float seconds, float swell, unsigned seed) {
  Samples sound = Noise(seconds, seed), roar = Noise(seconds, seed + 1);
  HighPass(sound, 700);
  LowPass(sound, 5200);
  LowPass(roar, 240);
  // Little of the noise is left below 240, so the roar is mixed in three times as loud.
  Mix(sound, roar, 3);
  // `swell` is the speed of the start: 30 reaches full volume after 0.03 s, 3 after 0.33 s. The
  // last 0.4 s fall evenly to silence.
  Shape(sound, [=](float t) { return std::min(1.f, t * swell) * std::min(1.f, (seconds - t) * 2.5f); });
  Level(sound, 0.7f, 1.4f);
  return sound;
}

// The pitch sinks from 1500 to 510. The volume rises during the first second and falls in the last
// quarter of a second.
Samples Whistle() {  // a falling shell
  constexpr float kSeconds = 3;
  Samples sound = Tone(kSeconds, [](float t) { return 1500 - 330 * t; });
  Samples air = Noise(kSeconds, 151);
  HighPass(air, 900);
  LowPass(air, 2600);
  Mix(sound, air, 0.8f);
  Shape(sound, [](float t) { return 0.25f * std::min(1.f, t) * std::min(1.f, (kSeconds - t) * 4); });
  return sound;
}

// `pause` is the time from one start to the next and not the silence between: with 0.12 the
// silence lasts 0.03 s, and with 0.09 the beeps touch.
Samples Beeps(float pitch, int count, float pause) {
  Samples sound;
  for (int i = 0; i < count; ++i) {
    Samples beep = Tone(0.09f, [=](float) { return pitch; });
    // Rises and falls within 5 ms, since a tone that begins or ends abruptly clicks.
    Shape(beep, [](float t) { return std::min({1.f, t * 200, (0.09f - t) * 200}); });
    Mix(sound, beep, 0.5f, float(i) * pause);
  }
  return sound;
}

// Like Blast, but without the distant part and the echo, so that shots in quick succession stay
// distinct. The boom fades at 0.7 of the band's rate and so outlasts it.
Samples SmallGun(float seconds, float deep, float bright, float fade, unsigned seed) {
  Samples sound = Boom(seconds, deep * 2.4f, deep * 1.2f, fade * 0.7f);
  Mix(sound, Band(seconds, 240, bright * 0.6f, fade, seed), 1.1f);
  Mix(sound, Band(0.04f, 2000, bright * 1.5f, 90, seed + 1), 0.8f);
  Level(sound, 0.8f, 1.8f);
  return sound;
}

// Four rising notes of a major chord. They start 0.12 s apart but last 0.9 s, so they ring
// together at the end. The octave above makes them brighter.
Samples Relive() {
  Samples sound;
  for (const auto& [at, pitch] :
       {std::pair(0.0f, 392.0f), std::pair(0.12f, 523.25f), std::pair(0.24f, 659.25f), std::pair(0.36f, 783.99f)}) {
    Samples note = Tone(0.9f, [=](float) { return pitch; });
    Mix(note, Tone(0.9f, [=](float) { return pitch * 2; }), 0.25f);
    Shape(note, [](float t) { return std::min(1.0f, t * 40) * std::exp(-4.5f * t); });
    Mix(sound, note, 0.5f, at);
  }
  Echo(sound, 0.19f, 0.35f, 2);
  Level(sound, 0.6f);
  return sound;
}

// The name becomes the file's name, and the number is the loudness that main gives to the finished
// sound. The levels inside the functions therefore shape the sound and don't decide how loud it is
// in the game.
constexpr Sound kSounds[] = {
    {"bump", -14, Bump},
    {"tree_fall", -16, TreeFall},
    {"cannon_light", -10, [] { return Blast(1.1f, 46, 5200, 101); }},
    {"cannon_heavy", -8.5, [] { return Blast(1.7f, 34, 4200, 111); }},
    {"machine_gun", -20, [] { return SmallGun(0.28f, 95, 5200, 30, 103); }},
    {"autocannon", -14.5, [] { return SmallGun(0.55f, 62, 3800, 14, 107); }},
    {"missile_launch", -12, [] { return Rocket(1.4f, 30, 141); }},
    {"missile_fly", -15, [] { return Rocket(5, 3, 143); }},
    {"missile_ready", -15, [] { return Beeps(1320, 2, 0.12f); }},
    {"missile_warning", -12, [] { return Beeps(980, 4, 0.16f); }},
    {"shell_whistle", -22, Whistle},
    {"howitzer", -8, [] { return Blast(1.75f, 27, 3400, 115); }},
    {"blast", -9,
     [] {
       // The debris starts after the blast, and the sum is levelled again because mixing has
       // raised its peaks.
       Samples sound = Blast(1.6f, 33, 3600, 125);
       Mix(sound, Crumbs(1.5f, 34, 2600, 127), 0.35f, 0.2f);
       Level(sound, 0.95f, 1.3f);
       return sound;
     }},
    {"bomb_blast", -7.5,
     [] {
       Samples sound = Blast(1.75f, 25, 2900, 181);
       Mix(sound, Crumbs(2.1f, 40, 2200, 183), 0.4f, 0.25f);
       Level(sound, 0.98f, 1.4f);
       return sound;
     }},
    {"probe", -14, [] { return Beeps(1760, 3, 0.09f); }},
    {"ricochet", -25, Ricochet},
    {"hit_small", -22, [] { return SmallGun(0.2f, 120, 2200, 34, 133); }},
    {"hit_medium", -16, [] { return SmallGun(0.6f, 70, 2600, 13, 137); }},
    {"explosion", -7.5,
     [] {
       Samples sound = Blast(1.7f, 29, 3000, 121);
       Mix(sound, Crumbs(1.8f, 46, 2600, 123), 0.35f, 0.3f);
       Level(sound, 0.95f, 1.3f);
       return sound;
     }},
    {"hit_ground", -13, [] { return Hit(44, 1500, 1.2f, 131); }},
    {"hit_bunker", -12, [] { return Hit(58, 3000, 1.8f, 141); }},
    {"hit_wood", -13, [] { return Hit(92, 2600, 1.5f, 151); }},
    {"hit_vehicle", -10, HitVehicle},
    {"hit_water", -13, HitWater},
    {"wood_break", -14, [] { return Hit(110, 3400, 2.2f, 161); }},
    {"stone_break", -13, [] { return Hit(66, 2000, 2.6f, 171); }},
    {"relive", -13, Relive},
};

}  // namespace

std::span<const Sound> BattleSounds() { return kSounds; }

}  // namespace soundgen
