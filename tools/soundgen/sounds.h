#pragma once

#include "tools/soundgen/synth.h"

#include <span>
#include <string_view>

namespace soundgen {

struct Sound {
  std::string_view name;
  float loud;  // in dB: see Loudness. Important and rare sounds are louder
  Samples (*make)();
  End end = End::Stops;
};
std::span<const Sound> EngineSounds();
std::span<const Sound> BattleSounds();
std::span<const Sound> GroundSounds();
std::span<const Sound> ScreenSounds();
std::span<const Sound> MusicSounds();

// ---- building blocks of many sounds

Samples Thud(float seconds, float high, float low, float fall);  // a tone whose pitch drops quickly
Samples Burst(float seconds, float bright, float fall, unsigned seed);
Samples Crumbs(float seconds, int count, float bright, unsigned seed);  // many small pieces that fall

}  // namespace soundgen
