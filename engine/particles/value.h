#pragma once

#include "engine/math/curve.h"
#include "engine/math/types.h"

#include <span>
#include <vector>

namespace engine {

// A number of a particle system: fixed, random between two, or along one or between two curves over time.
struct ParticleValue {
  enum class Mode { Constant, Curve, TwoCurves, TwoConstants };
  Mode mode = Mode::Constant;
  float constant = 0, constantMin = 0;  // the second for TwoConstants
  float multiplier = 1;                 // of the curves
  Curve curve, curveMin;                // time from 0 to 1; the second for TwoCurves

  ParticleValue(float constant = 0) : constant(constant) {}
  ParticleValue(float min, float max) : mode(Mode::TwoConstants), constant(max), constantMin(min) {}
  ParticleValue(float multiplier, Curve curve) : mode(Mode::Curve), multiplier(multiplier), curve(std::move(curve)) {}

  // `time` and `chance` run from 0 to 1; the same chance gives the same choice.
  float At(float time, float chance) const;

  // One number, the two ends of a range, or the multiplier and the key frames of one or two curves (see Curve); with
  // two curves, the number of the first one's keys comes before them.
  std::vector<float> Numbers() const;
  static ParticleValue FromNumbers(const std::vector<float>& numbers);
};

// Particles that come all at once.
struct ParticleBurst {
  float time = 0;  // seconds after the start
  ParticleValue count = 10;
  int cycles = 1;          // how often; 0: until the end
  float interval = 0.01f;  // seconds between two of them
  static void Describe(auto& v) {
    v("time", &ParticleBurst::time);
    v("count", &ParticleBurst::count);
    v("cycles", &ParticleBurst::cycles);
    v("interval", &ParticleBurst::interval);
  }
};

// A colour at a moment from 0 to 1.
struct ColorKey {
  float time = 0;
  Color color;
  static void Describe(auto& v) {
    v("time", &ColorKey::time);
    v("color", &ColorKey::color);
  }
};

// The colour between the keys around `time`; white without keys.
Color ColorAt(std::span<const ColorKey> keys, float time);

}  // namespace engine
