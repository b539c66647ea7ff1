#pragma once

#include "tools/soundgen/synth.h"

#include <span>
#include <string_view>

namespace soundgen {

struct Sound {
  std::string_view name;
  float loud;  // dB: see Loudness. What is louder matters more, or comes seldom
  Samples (*make)();
  End end = End::Stops;
};
std::span<const Sound> ScreenSounds();
std::span<const Sound> GroundSounds();

// ---- what many sounds begin with

Samples Thud(float seconds, float high, float low, float fall);  // the pitch drops at once
Samples Burst(float seconds, float bright, float fall, unsigned seed);
Samples Crumbs(float seconds, int count, float bright, unsigned seed);  // small pieces that come down

}  // namespace soundgen
