#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <random>
#include <vector>

// Synthesizes sounds from noise, tones and filters.
namespace soundgen {

constexpr int kRate = 32000;
using Samples = std::vector<float>;

inline std::size_t Count(float seconds) { return std::size_t(seconds * kRate); }

// Loops: filters continue from the end to the start, so that the result can be played in a loop.
enum class End { Stops, Loops };

Samples Noise(float seconds, unsigned seed);
Samples Tone(float seconds, const std::function<float(float time)>& pitch,
             const std::function<float(float phase)>& wave = {});

void LowPass(Samples& samples, float pitch, End end = End::Stops);
void HighPass(Samples& samples, float pitch, End end = End::Stops);
void Shape(Samples& samples, const std::function<float(float time)>& loudness);
inline void FadeOut(Samples& samples, float rate) {  // loudness falls by half in about 0.7 / rate seconds
  Shape(samples, [rate](float time) { return std::exp(-rate * time); });
}

void Mix(Samples& into, const Samples& what, float loudness = 1, float at = 0);
// Adds echoes, each duller than the last.
void Echo(Samples& samples, float delay, float loudness, int times);
void Level(Samples& samples, float peak = 0.9f, float drive = 1);  // `drive` above 1 compresses the peaks
// Sets the perceived volume of the loudest 0.4 s, about in LUFS. Peaks that don't fit are compressed.
void Loudness(Samples& samples, float loud);
void SoftEnds(Samples& samples);  // fades out the end, which would click otherwise

}  // namespace soundgen
