// Engines: loops of complete rotations.
#include "tools/soundgen/sounds.h"

#include <cmath>

namespace soundgen {
namespace {

// `turn`: seconds per rotation of the shaft. Each cylinder is a little different.
Samples Engine(float seconds, float turn, int cylinders, float growl) {
  // Noise serves as a table of random numbers here. Its length in seconds is chosen to give two
  // samples per cylinder, so the uneven beat repeats every two rotations.
  const Samples strengths = Noise(float(cylinders * 2) / kRate, 7);
  Samples sound(Count(seconds));
  // A whole number of bangs, so that the last gap is as long as the others. An idling tank has 2 /
  // 0.1 * 4 = 80.
  const auto fires = int(std::lround(seconds / turn * float(cylinders)));
  // Rich in overtones.
  Samples bang = Tone(0.09f, [](float t) { return 104 - 380 * t; }, [](float p) { return 1 - 2 * p; });
  Mix(bang, Noise(0.09f, 3), 0.8f);
  LowPass(bang, 1100 * growl);
  FadeOut(bang, 42);
  for (int i = 0; i < fires; ++i) {
    const float loud = 1 + 0.35f * strengths[std::size_t(i) % strengths.size()];
    // Calculated from the index and not by adding up a step, so rounding errors don't grow along
    // the loop.
    const std::size_t start = std::size_t(double(sound.size()) * i / fires);
    // The tail of the last bangs goes on at the start of the loop. Cutting it off would make the
    // seam audible.
    for (std::size_t k = 0; k < bang.size(); ++k) sound[(start + k) % sound.size()] += bang[k] * loud;
  }
  Samples air = Noise(seconds, 11);
  // The air fills the whole loop, so its filters are told that it loops. The bang above is a
  // separate sound that ends, and needs no such thing.
  LowPass(air, 900, End::Loops);
  HighPass(air, 160, End::Loops);
  Mix(sound, air, 0.6f);
  HighPass(sound, 45, End::Loops);
  return sound;
}

Samples Idle(float turn, int cylinders, float growl) {
  Samples sound = Engine(2, turn, cylinders, growl);
  Level(sound, 0.7f, 1.2f);
  return sound;
}
Samples TankIdle() { return Idle(0.1f, 4, 1); }
Samples HeavyIdle() { return Idle(0.16f, 6, 0.7f); }
Samples WheelsIdle() { return Idle(0.08f, 4, 1.5f); }

// The whine of gears and turbines. Its pitch is constant, so that the loop has no seam.
void AddWhine(Samples& sound, float seconds, float pitch, float loud) {
  // A triangle wave: 1 at the start of a period and -1 in the middle. The seam stays inaudible if
  // `pitch` times `seconds` is a whole number, as in 210 * 2 = 420 periods. Keep to this when
  // changing a pitch.
  Mix(sound,
      Tone(seconds, [pitch](float) { return pitch; }, [](float p) { return 2 * std::fabs(2 * p - 1) - 1; }), loud);
}

// A faster engine, whining gears and rattling tracks.
Samples Tracks(float turn, int cylinders, float growl, float whine, int links) {
  // `links` is the number of clacks in the two seconds, so 34 gives 17 in a second. Each one is
  // shifted and weighted by its own random number, as an even rattle would sound like a machine
  // gun.
  constexpr float kSeconds = 2;
  Samples sound = Engine(kSeconds, turn, cylinders, growl);
  AddWhine(sound, kSeconds, whine, 0.08f);
  Samples clack = Noise(0.05f, 21);
  LowPass(clack, 2400);
  HighPass(clack, 500);
  Mix(clack, Tone(0.05f, [](float) { return 640.0f; }), 0.2f);
  FadeOut(clack, 75);
  const Samples wild = Noise(float(links) / kRate, 23);
  for (int i = 0; i < links; ++i) {
    // The 0.2 keeps the first start above zero when its random shift is negative; a negative
    // number can't be converted to an index.
    const std::size_t start =
        std::size_t(double(sound.size()) * (i + 0.12 * double(wild[std::size_t(i)]) + 0.2) / links);
    for (std::size_t k = 0; k < clack.size(); ++k)
      sound[(start + k) % sound.size()] += clack[k] * (1.3f + 0.6f * wild[std::size_t(i)]);
  }
  Level(sound, 0.8f, 1.3f);
  return sound;
}
Samples TankMove() { return Tracks(0.0625f, 4, 1.5f, 210, 34); }
Samples HeavyMove() { return Tracks(0.1f, 6, 1.0f, 150, 24); }

// No tracks, but humming tyres.
Samples WheelsMove() {
  Samples sound = Engine(2, 0.05f, 4, 2.0f);
  AddWhine(sound, 2, 260, 0.1f);
  Samples tyres = Noise(2, 25);
  LowPass(tyres, 420, End::Loops);
  HighPass(tyres, 90, End::Loops);
  Mix(sound, tyres, 1.6f);
  Level(sound, 0.75f, 1.2f);
  return sound;
}

// Rotor blades, and the quieter whistle of a turbine.
Samples Rotor(int beats, float whistle, float loud) {
  // `beats` counts the blades' beats in two seconds. With 22 they are 0.09 s apart but last 0.11
  // s, so they overlap and are added up.
  Samples sound(Count(2));
  Samples beat = Noise(0.11f, 27);
  LowPass(beat, 1100);  // the slap of the blades
  Level(beat, 1);
  Mix(beat, Tone(0.11f, [](float t) { return 74 - 200 * t; }), 1.2f);
  FadeOut(beat, 26);
  for (int i = 0; i < beats; ++i) {
    const std::size_t start = sound.size() * std::size_t(i) / std::size_t(beats);
    for (std::size_t k = 0; k < beat.size(); ++k) sound[(start + k) % sound.size()] += beat[k];
  }
  AddWhine(sound, 2, whistle, 0.12f);
  Level(sound, loud, 1.3f);
  return sound;
}
Samples RotorIdle() { return Rotor(22, 520, 0.7f); }
Samples RotorMove() { return Rotor(26, 610, 0.8f); }

// A bomber's engines, slightly out of tune with each other.
Samples Aircraft() {
  // The two engines make 50 and 47 rotations in the two seconds. Both numbers are whole, so the
  // loop closes, and the small difference gives the slow throbbing of several engines.
  Samples sound = Engine(2, 0.04f, 3, 0.8f);
  Mix(sound, Engine(2, 2.f / 47, 3, 0.7f), 1);
  AddWhine(sound, 2, 210, 0.12f);
  Level(sound, 0.8f, 1.3f);
  return sound;
}

// All of these loop, so main leaves their ends as they are. Softening them would make a gap at
// every repetition.
constexpr Sound kSounds[] = {
    {"tank_idle", -14, TankIdle, End::Loops},     {"tank_move", -12, TankMove, End::Loops},
    {"heavy_idle", -14, HeavyIdle, End::Loops},   {"heavy_move", -12, HeavyMove, End::Loops},
    {"wheels_idle", -14, WheelsIdle, End::Loops}, {"wheels_move", -12, WheelsMove, End::Loops},
    {"rotor_idle", -14, RotorIdle, End::Loops},   {"rotor_move", -12, RotorMove, End::Loops},
    {"aircraft", -13, Aircraft, End::Loops},
};

}  // namespace

std::span<const Sound> EngineSounds() { return kSounds; }

}  // namespace soundgen
