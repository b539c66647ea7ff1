#pragma once

#include "rules/battle/RaceCourse.h"

#include <cstdint>
#include <span>
#include <vector>

// A racer's progress, from their vehicle and the course.
struct RaceStanding {
  bool completed = false;
  std::int64_t time = 0;  // that they needed, once they have completed
  int laps = 0;           // completed; the last check point ends one
  int point = 0;          // the check point that they passed last, from 1; 0: none yet
  float left = 0;         // metres from them to the next one; more than the distance between both after turning round
};

// For a racer who hasn't finished. `back`: the point where they turned round.
RaceStanding StandingOf(const RaceCourse& course, const RaceLaps& laps, const RacePoint& back, MapSpot here);

// The order in a race. Each racer gets one number, the distance that they have covered, so the order is always
// consistent, also while some drive the wrong way.
class RaceOrder {
public:
  // Metres from each check point to the next. The last one leads back to the first.
  explicit RaceOrder(std::vector<float> ways) : ways_(std::move(ways)) {}

  float Behind(const RaceStanding& racer) const;  // metres since the last check point of the lap before their first
  std::vector<int> Ranks(std::span<const RaceStanding> racers) const;  // 1: leads. In the order of the racers

private:
  std::vector<float> ways_;
};
