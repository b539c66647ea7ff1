// soundgen OUTPUT: generates the game's sounds.
#include "tools/soundgen/sounds.h"

#include <sndfile.h>
#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

namespace {

using namespace soundgen;

// ---- engines: loops of complete rotations

// `turn`: seconds per rotation of the shaft. Each cylinder is a little different.
Samples Engine(float seconds, float turn, int cylinders, float growl) {
  const Samples strengths = Noise(float(cylinders * 2) / kRate, 7);
  Samples sound(Count(seconds));
  const auto fires = int(std::lround(seconds / turn * float(cylinders)));
  // Rich in overtones.
  Samples bang = Tone(
      0.09f, [](float t) { return 104 - 380 * t; }, [](float p) { return 1 - 2 * p; });
  Mix(bang, Noise(0.09f, 3), 0.8f);
  LowPass(bang, 1100 * growl);
  FadeOut(bang, 42);
  for (int i = 0; i < fires; ++i) {
    const float loud = 1 + 0.35f * strengths[std::size_t(i) % strengths.size()];
    const std::size_t start = std::size_t(double(sound.size()) * i / fires);
    for (std::size_t k = 0; k < bang.size(); ++k) sound[(start + k) % sound.size()] += bang[k] * loud;
  }
  Samples air = Noise(seconds, 11);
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
  Mix(sound,
      Tone(
          seconds, [pitch](float) { return pitch; }, [](float p) { return 2 * std::fabs(2 * p - 1) - 1; }),
      loud);
}

// A faster engine, whining gears and rattling tracks.
Samples Tracks(float turn, int cylinders, float growl, float whine, int links) {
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

// ---- shots and explosions: the bang, its effect and its echo. Battles cut them after 2.5 s.

// A thud with overtones.
Samples Boom(float seconds, float high, float low, float fall) {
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
  Samples sound = Boom(seconds * 0.5f, deep * 4.5f, deep * 1.3f, 9 / seconds);
  Mix(sound, Band(0.09f, 1500, bright * 1.6f, 45, seed), 1.3f);
  Mix(sound, Band(seconds * 0.6f, 180, bright * 0.35f, 9 / seconds, seed + 1), 1.5f);
  Level(sound, 1, 2.2f);
  Mix(sound, Band(seconds, deep * 2.5f, bright * 0.13f, 3.6f / seconds, seed + 2), 0.35f);
  Echo(sound, 0.23f, 0.4f, 3);
  return sound;
}

Samples Bump() {
  Samples sound = Boom(0.5f, 150, 62, 9);
  Mix(sound, Band(0.3f, 200, 1800, 18, 31), 0.8f);
  for (const float pitch : {310.0f, 467.0f, 733.0f}) {  // resonance of the hull
    Samples ring = Tone(0.5f, [=](float) { return pitch; });
    FadeOut(ring, 12);
    Mix(sound, ring, 0.09f);
  }
  Level(sound, 0.85f, 1.8f);
  return sound;
}

Samples TreeFall() {
  Samples sound(Count(0.1f));
  for (const auto& [at, loud] :
       {std::pair(0.0f, 1.0f), std::pair(0.07f, 0.6f), std::pair(0.16f, 0.9f), std::pair(0.3f, 0.4f)})
    Mix(sound, Burst(0.09f, 3800, 55, unsigned(at * 100) + 41), loud, at);  // the trunk breaks
  Samples leaves = Noise(1.3f, 45);
  HighPass(leaves, 1400);
  LowPass(leaves, 5200);
  Shape(leaves, [](float t) {
    return std::min(1.0f, t * 1.6f) * std::exp(-1.6f * std::max(0.0f, t - 0.75f)) * (0.7f + 0.3f * std::sin(t * 31));
  });
  Mix(sound, leaves, 0.55f, 0.15f);
  Mix(sound, Thud(0.5f, 95, 46, 8), 1.0f, 0.85f);
  Mix(sound, Burst(0.3f, 1100, 14, 47), 0.9f, 0.85f);
  Level(sound, 0.8f, 1.4f);
  return sound;
}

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
  Shape(spray, [](float t) { return std::min(1.0f, t * 14) * std::exp(-3.4f * t); });
  Mix(sound, spray, 1.2f, 0.03f);
  Level(sound, 0.8f, 1.5f);
  return sound;
}

Samples HitVehicle() {
  Samples sound = Hit(62, 3600, 0.5f, 71);
  for (const float pitch : {523.0f, 811.0f, 1277.0f, 1931.0f}) {
    Samples ring = Tone(0.9f, [=](float) { return pitch; });
    FadeOut(ring, 5 + pitch / 300);
    Mix(sound, ring, 0.12f);
  }
  Level(sound, 0.9f, 1.6f);
  return sound;
}

// A ricocheting round.
Samples Ricochet() {
  Samples sound = Burst(0.3f, 5200, 40, 83);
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
  Mix(sound, roar, 3);
  Shape(sound, [=](float t) { return std::min(1.f, t * swell) * std::min(1.f, (seconds - t) * 2.5f); });
  Level(sound, 0.7f, 1.4f);
  return sound;
}

// A bomber's engines, slightly out of tune with each other.
Samples Aircraft() {
  Samples sound = Engine(2, 0.04f, 3, 0.8f);
  Mix(sound, Engine(2, 2.f / 47, 3, 0.7f), 1);
  AddWhine(sound, 2, 210, 0.12f);
  Level(sound, 0.8f, 1.3f);
  return sound;
}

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

Samples Beeps(float pitch, int count, float pause) {
  Samples sound;
  for (int i = 0; i < count; ++i) {
    Samples beep = Tone(0.09f, [=](float) { return pitch; });
    Shape(beep, [](float t) { return std::min({1.f, t * 200, (0.09f - t) * 200}); });
    Mix(sound, beep, 0.5f, float(i) * pause);
  }
  return sound;
}

Samples SmallGun(float seconds, float deep, float bright, float fade, unsigned seed) {
  Samples sound = Boom(seconds, deep * 2.4f, deep * 1.2f, fade * 0.7f);
  Mix(sound, Band(seconds, 240, bright * 0.6f, fade, seed), 1.1f);
  Mix(sound, Band(0.04f, 2000, bright * 1.5f, 90, seed + 1), 0.8f);
  Level(sound, 0.8f, 1.8f);
  return sound;
}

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

// ---- music: loops of slow chords with a few high notes

float Pitch(int note) { return 440 * std::exp2(float(note - 69) / 12); }

void AddNote(Samples& sound, int note, float at, float seconds, float loud, float soft) {
  const float pitch = Pitch(note);
  Samples tone = Tone(seconds, [=](float t) { return pitch * (1 + 0.0015f * std::sin(t * 29)); });
  Mix(tone, Tone(seconds, [=](float) { return pitch * 2.003f; }), 0.3f);
  Mix(tone, Tone(seconds, [=](float) { return pitch * 0.999f; }), 0.7f);
  Shape(tone, [=](float t) { return std::min({1.0f, t / soft, (seconds - t) / soft}); });
  const std::size_t start = Count(at);
  for (std::size_t i = 0; i < tone.size(); ++i) sound[(start + i) % sound.size()] += tone[i] * loud;
}

using Chord = std::array<int, 4>;
struct Melody {
  int note, beat;  // beat: counted from the start, four per chord
};
Samples Music(float bar, std::span<const Chord> chords, std::span<const Melody> melody, float drums) {
  Samples sound(Count(bar * float(chords.size())));
  for (std::size_t i = 0; i < chords.size(); ++i) {
    const float at = float(i) * bar;
    for (const int note : chords[i]) AddNote(sound, note, at, bar + 1.2f, note < 50 ? 0.30f : 0.14f, 1.1f);
    for (int beat = 0; drums > 0 && beat < 8; ++beat) {  // distant drums
      Samples drum = Thud(0.4f, 120, 55, 11);
      const std::size_t start = Count(at + float(beat) * bar / 8);
      const float loud = drums * (beat % 4 == 0 ? 0.5f : beat % 4 == 3 ? 0.28f : 0.12f);
      for (std::size_t k = 0; k < drum.size(); ++k) sound[(start + k) % sound.size()] += drum[k] * loud;
    }
  }
  for (const auto& [note, beat] : melody) AddNote(sound, note, float(beat) * bar / 4, 1.9f, 0.10f, 0.25f);
  LowPass(sound, 3800, End::Loops);
  Level(sound, 0.5f, 1.2f);
  return sound;
}

Samples Battleground() {
  constexpr Chord kChords[] = {{45, 57, 60, 64}, {41, 57, 60, 65}, {48, 55, 60, 64}, {43, 55, 59, 62},
                               {45, 57, 60, 64}, {38, 57, 62, 65}, {41, 57, 60, 65}, {40, 56, 59, 64}};
  constexpr Melody kMelody[] = {{76, 0},  {74, 3},  {72, 4},  {69, 6},  {72, 8},  {74, 10}, {71, 12}, {67, 14},
                                {76, 16}, {77, 19}, {74, 20}, {69, 22}, {72, 24}, {71, 26}, {68, 28}, {71, 30}};
  return Music(4, kChords, kMelody, 1);
}

Samples Evening() {
  constexpr Chord kChords[] = {{41, 57, 60, 64}, {43, 55, 59, 64}, {45, 57, 60, 67}, {45, 55, 60, 64},
                               {38, 57, 62, 65}, {41, 57, 60, 65}, {48, 55, 60, 67}, {43, 55, 62, 65}};
  constexpr Melody kMelody[] = {{72, 1},  {76, 3},  {74, 5},  {71, 7},  {72, 9},  {67, 12},
                                {69, 17}, {72, 19}, {77, 21}, {76, 23}, {74, 25}, {67, 28}};
  return Music(5, kChords, kMelody, 0);
}

// Music of other garages: a march, a spooky one, and bells.
Samples Parade() {
  constexpr Chord kChords[] = {{48, 55, 60, 64}, {43, 55, 59, 62}, {45, 57, 60, 64}, {41, 57, 60, 65},
                               {48, 55, 60, 64}, {38, 57, 62, 65}, {43, 55, 59, 65}, {48, 55, 60, 64}};
  constexpr Melody kMelody[] = {{72, 0},  {76, 2},  {79, 4},  {74, 6},  {76, 8},  {72, 10}, {77, 12}, {76, 14},
                                {79, 16}, {84, 18}, {81, 20}, {77, 22}, {79, 24}, {74, 26}, {72, 28}, {67, 30}};
  return Music(3, kChords, kMelody, 1.4f);
}

Samples Pumpkins() {
  constexpr Chord kChords[] = {{40, 52, 55, 59}, {36, 52, 55, 60}, {40, 52, 55, 58}, {39, 54, 57, 60},
                               {40, 52, 55, 59}, {45, 52, 57, 60}, {35, 51, 54, 57}, {40, 52, 55, 59}};
  constexpr Melody kMelody[] = {{71, 1},  {70, 3},  {71, 5},  {67, 7},  {66, 9},  {64, 12},
                                {75, 15}, {76, 17}, {72, 20}, {71, 23}, {66, 26}, {64, 29}};
  return Music(4.4f, kChords, kMelody, 0.6f);
}

Samples Snow() {
  constexpr Chord kChords[] = {{41, 57, 60, 64}, {48, 55, 59, 64}, {38, 57, 60, 65}, {43, 55, 59, 62},
                               {45, 57, 60, 67}, {41, 57, 60, 65}, {43, 55, 60, 62}, {48, 55, 60, 64}};
  constexpr Melody kMelody[] = {{88, 0},  {84, 1},  {83, 3},  {79, 5},  {84, 6},  {81, 8},
                                {84, 9},  {86, 11}, {83, 13}, {88, 16}, {84, 17}, {89, 20},
                                {88, 21}, {84, 23}, {86, 25}, {83, 27}, {84, 28}, {79, 30}};
  return Music(4.6f, kChords, kMelody, 0);
}

constexpr Sound kSounds[] = {
    {"tank_idle", -14, TankIdle, End::Loops},
    {"tank_move", -12, TankMove, End::Loops},
    {"heavy_idle", -14, HeavyIdle, End::Loops},
    {"heavy_move", -12, HeavyMove, End::Loops},
    {"wheels_idle", -14, WheelsIdle, End::Loops},
    {"wheels_move", -12, WheelsMove, End::Loops},
    {"rotor_idle", -14, RotorIdle, End::Loops},
    {"rotor_move", -12, RotorMove, End::Loops},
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
       Samples sound = Blast(1.6f, 33, 3600, 125);
       Mix(sound, Crumbs(1.5f, 34, 2600, 127), 0.35f, 0.2f);
       Level(sound, 0.95f, 1.3f);
       return sound;
     }},
    {"aircraft", -13, Aircraft, End::Loops},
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
    {"battleground1", -10, Evening, End::Loops},
    {"battleground2", -10, Battleground, End::Loops},
    {"battleground3", -10, Parade, End::Loops},
    {"battleground4", -10, Pumpkins, End::Loops},
    {"battleground5", -10, Snow, End::Loops},
};

void Write(const std::filesystem::path& file, const Samples& samples) {
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = 1;
  info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
  SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
  if (!out) throw std::runtime_error("can't write " + file.string());
  const bool whole = sf_write_float(out, samples.data(), sf_count_t(samples.size())) == sf_count_t(samples.size());
  if (sf_close(out) != 0 || !whole) throw std::runtime_error("can't write " + file.string());
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 2) throw std::runtime_error("usage: soundgen OUTPUT");
  const std::filesystem::path folder = std::filesystem::path(arguments[1]) / "Sounds";
  std::filesystem::create_directories(folder);
  for (const std::span<const Sound> sounds : {std::span<const Sound>(kSounds), ScreenSounds(), GroundSounds()})
    for (const Sound& sound : sounds) {
      Samples samples = sound.make();
      Loudness(samples, sound.loud);
      if (sound.end == End::Stops) SoftEnds(samples);
      Write(folder / (std::string(sound.name) + ".wav"), samples);
    }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "soundgen: %s\n", error.what());
  return 1;
}
