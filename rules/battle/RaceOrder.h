#pragma once

#include "rules/battle/RaceCourse.h"

#include <cstdint>
#include <span>
#include <vector>

// How far a racer is, as its vehicle and the course tell.
struct RaceStanding {
  bool completed = false;
  std::int64_t time = 0;  // that they needed, once they have completed
  int laps = 0;           // behind them; the last check point ends one
  int point = 0;          // the check point that they passed last, from 1; 0: none yet
  float left = 0;  // metres from them to the one after that; who turns round has more left than lies between them
};

// Of a racer who isn't through yet. `back`: the point where they turned round.
RaceStanding StandingOf(const RaceCourse& course, const RaceLaps& laps, const RacePoint& back, RaceSpot here);

// Who is ahead in a race. Each racer gets one number, the way that they have behind them: so one who is ahead of a
// second, who is ahead of a third, is ahead of that one too, also while some drive the wrong way.
class RaceOrder {
public:
  // Metres from each check point to the next. The last one leads back to the first.
  explicit RaceOrder(std::vector<float> ways) : ways_(std::move(ways)) {}

  float Behind(const RaceStanding& racer) const;  // metres since the last check point of the lap before their first
  std::vector<int> Ranks(std::span<const RaceStanding> racers) const;  // 1: leads. In the order of the racers

private:
  std::vector<float> ways_;
};
