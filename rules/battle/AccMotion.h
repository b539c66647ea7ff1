#pragma once

#include <cstdint>
#include <limits>

// Motions at an even acceleration, by which game and server find the place of a vehicle on its path. Seconds and
// metres; for turns, degrees instead of metres.

enum class TurnDir : std::int32_t { None, Left, Right, ApproximateLine };

namespace motion {
constexpr float kNever =
    std::numeric_limits<float>::max();  // the time at which a speed is reached without acceleration
inline float Way(float speed, float acc, float t) { return speed * t + acc * 0.5f * t * t; }
}  // namespace motion

// The way after `t` seconds when a speed changes by `acc` per second until it is `maxV`.
float CalcResultDistOfAccMotion(float acc, float initV, float maxV, float t);

// A way of length `dist`: faster by `acc` up to `maxV`, perhaps on at that speed, and with `dec`, which is never above
// 0, slower to `speedLimit`.
struct AccMotion {
  float duration = 0, endSpeed = 0;
  float accTime = 0;  // when it begins to brake
};
AccMotion CalcResultTimeOfAccMotion(float acc, float initV, float maxV, float dec, float dist, float speedLimit);
