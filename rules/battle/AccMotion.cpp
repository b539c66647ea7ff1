/*
 * Solves motions at even accelerations, in one direction from time to distance and in the other
 * from distance to time. The second splits a way into speeding up, cruising and braking, and
 * leaves ways too short for top speed to AccelerateAndBrake.
 */
#include "rules/battle/AccMotion.h"

#include <algorithm>
#include <cmath>

using motion::kNever, motion::Way;

// The larger root of ax² + bx + c = 0 for a > 0, the smaller one for a < 0.
static float Root(float a, float b, float c) {
  // Without acceleration the equation is linear, and the formula below would divide by zero.
  if (a == 0) return -c / b;
  return (-b + std::sqrt(b * b - 4 * a * c)) / (2 * a);
}

float CalcResultDistOfAccMotion(float acc, float initV, float maxV, float t) {
  if (std::abs(acc) <= 0.0001f) return initV * t;
  const float full = (maxV - initV) / acc;
  return t < full ? Way(initV, acc, t) : Way(initV, acc, full) + maxV * (t - full);
}

// Accelerates and brakes, if the distance is too short to reach the top speed.
static AccMotion AccelerateAndBrake(float acc, float initV, float dec, float dist, float speedLimit) {
  AccMotion motion;
  // Sets the way to the peak plus the braking way, (speedLimit² - peak²) / (2 * dec), equal to
  // `dist`. From 0 with acc 2, dec -2, dist 50 and limit 0 this is 2t² - 50 = 0: 5 seconds, up to
  // a speed of 10.
  motion.accTime = std::max(0.f, Root(acc / 2 - acc * acc / (2 * dec), (1 - acc / dec) * initV,
                                      (speedLimit * speedLimit - initV * initV) / (2 * dec) - dist));
  const float peak = initV + acc * motion.accTime;
  float braking = (speedLimit - peak) / dec;
  const float brakingWay = Way(peak, dec, braking);
  // If it starts too fast to slow down within `dist`, braking ends with the way: from 10 with dec
  // -2 over 9 metres, after 1 second and still at speed 8.
  if (braking > 0 && brakingWay > 0 && Way(initV, acc, motion.accTime) + brakingWay > dist + 0.01f)
    braking = std::max(0.f, Root(dec * 0.5f, peak, -dist));
  motion.endSpeed = peak + dec * braking;
  motion.duration = motion.accTime + braking;
  return motion;
}

AccMotion CalcResultTimeOfAccMotion(float acc, float initV, float maxV, float dec, float dist, float speedLimit) {
  if (maxV < 0.00001f) return {kNever, 0, 0};
  const float full = acc < 0.00001f ? kNever : (maxV - initV) / acc;
  if (dec == 0) {
    const float time = Root(acc * 0.5f, initV, -dist);
    if (full >= time) return {time, initV + acc * time, time};
    const float whole = full + (dist - Way(initV, acc, full)) / maxV;
    return {whole, maxV, whole};
  }
  const float braking = (speedLimit - maxV) / dec, ways = Way(initV, acc, full) + Way(maxV, dec, braking);
  // The negated comparison also sends NaN here, which Way can give for kNever seconds.
  if (!(ways < dist)) return AccelerateAndBrake(acc, initV, dec, dist, speedLimit);
  const float cruise = (dist - ways) / maxV;
  return {full + braking + cruise, speedLimit, full + cruise};
}
