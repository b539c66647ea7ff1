// Music: loops of slow chords with a few high notes.
#include "tools/soundgen/sounds.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace soundgen {
namespace {

// In equal temperament, twelve notes double the pitch and note 69 is 440 Hz, so Pitch(57) = 440 *
// 2^-1 = 220 Hz.
float Pitch(int note) { return 440 * std::exp2(float(note - 69) / 12); }

// Adds one note to a loop whose length is already fixed. `sound` must not be empty, because
// positions are taken modulo its size, and `soft` must be above 0, because the envelope divides by
// it.
void AddNote(Samples& sound, int note, float at, float seconds, float loud, float soft) {
  const float pitch = Pitch(note);
  // The main tone wavers by 0.15 %, about 4.6 times a second. The tone at 0.999 of its pitch
  // drifts slowly against it, which makes the note swell and fade: at 220 Hz they differ by about
  // 0.22 Hz.
  Samples tone = Tone(seconds, [=](float t) { return pitch * (1 + 0.0015f * std::sin(t * 29)); });
  Mix(tone, Tone(seconds, [=](float) { return pitch * 2.003f; }), 0.3f);
  Mix(tone, Tone(seconds, [=](float) { return pitch * 0.999f; }), 0.7f);
  // Rises for `soft` seconds and falls for as long at the end. A note shorter than 2 * soft never
  // gets to full loudness.
  Shape(tone, [=](float t) { return std::min({1.0f, t / soft, (seconds - t) / soft}); });
  const std::size_t start = Count(at);
  // What runs past the end continues at the start, so the loop has no gap. In a loop of 32 s, a
  // chord that starts at 28 s and lasts 5.2 s puts its last 1.2 s under the first chord.
  for (std::size_t i = 0; i < tone.size(); ++i) sound[(start + i) % sound.size()] += tone[i] * loud;
}

using Chord = std::array<int, 4>;
struct Melody {
  int note, beat;  // beat: counted from the start, four per chord
};
// The chords alone set the length: eight chords with a bar of 4 s make 32 s. A melody beat is a
// quarter of a bar, so beats 0 to 31 fit eight chords and later ones would wrap around.
Samples Music(float bar, std::span<const Chord> chords, std::span<const Melody> melody, float drums) {
  Samples sound(Count(bar * float(chords.size())));
  for (std::size_t i = 0; i < chords.size(); ++i) {
    const float at = float(i) * bar;
    // Each chord lasts 1.2 s longer than its bar, so it fades while the next one rises. Notes
    // below 50 are the bass and are about twice as loud as the others.
    for (const int note : chords[i]) AddNote(sound, note, at, bar + 1.2f, note < 50 ? 0.30f : 0.14f, 1.1f);
    for (int beat = 0; drums > 0 && beat < 8; ++beat) {  // distant drums
      Samples drum = Thud(0.4f, 120, 55, 11);
      // Drums wrap around like notes. With a bar of 3 s and eight chords, the last one starts at
      // 23.625 s and its 0.4 s end just after the loop's 24 s.
      const std::size_t start = Count(at + float(beat) * bar / 8);
      const float loud = drums * (beat % 4 == 0 ? 0.5f : beat % 4 == 3 ? 0.28f : 0.12f);
      for (std::size_t k = 0; k < drum.size(); ++k) sound[(start + k) % sound.size()] += drum[k] * loud;
    }
  }
  for (const auto& [note, beat] : melody) AddNote(sound, note, float(beat) * bar / 4, 1.9f, 0.10f, 0.25f);
  // The filter must run after everything is mixed, and as a loop; otherwise it would start from
  // silence and be heard where the loop restarts. Level comes last because filtering changes the
  // peak.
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

// The numbers don't follow the order of the functions: battleground1 plays Evening, and
// Battleground is battleground2.
constexpr Sound kSounds[] = {
    {"battleground1", -10, Evening, End::Loops}, {"battleground2", -10, Battleground, End::Loops},
    {"battleground3", -10, Parade, End::Loops},  {"battleground4", -10, Pumpkins, End::Loops},
    {"battleground5", -10, Snow, End::Loops},
};

}  // namespace

std::span<const Sound> MusicSounds() { return kSounds; }

}  // namespace soundgen
