/*
 * Reduces each racer's progress to one distance and ranks them by it. StandingOf measures what is
 * left of the current part, Behind adds the laps and parts already driven, and Ranks puts racers
 * who completed first, by time.
 */
#include "rules/battle/RaceOrder.h"

#include <algorithm>
#include <numeric>
#include <tuple>

RaceStanding StandingOf(const RaceCourse& course, const RaceLaps& laps, const RacePoint& back, MapSpot here) {
  const RacePoint& from = back ? back : laps.last;
  const GameRacePointData* part = course.PartAfter(from);
  return {.laps = laps.RaceCircle,
          .point = from ? from->MainPointIndex : 0,
          .left = part ? part->GetCurPosToNextMainPointMinDistance(here, from, back != nullptr) : 0};
}

float RaceOrder::Behind(const RaceStanding& racer) const {
  if (ways_.empty()) return -racer.left;
  // The last point has already raised the lap count, so it wraps to 0 here: ways 100, 200, 50 with
  // one lap, point 3 and 20 left give 350 + 50 - 20 = 380.
  const auto passed = ways_.begin() + std::max(0, racer.point) % int(ways_.size());
  const float lap = std::accumulate(ways_.begin(), ways_.end(), 0.f);
  return float(racer.laps) * lap + std::accumulate(ways_.begin(), passed, ways_.back()) - racer.left;
}

std::vector<int> RaceOrder::Ranks(std::span<const RaceStanding> racers) const {
  using Key = std::tuple<bool, std::int64_t, float, std::size_t>;  // the smallest leads; of equal ones the first
  std::vector<Key> order;
  for (const RaceStanding& racer : racers)
    order.emplace_back(!racer.completed, racer.completed ? racer.time : 0, racer.completed ? 0 : -Behind(racer),
                       order.size());
  std::ranges::sort(order);
  std::vector<int> ranks(racers.size());
  int rank = 0;
  for (const Key& key : order) ranks[std::get<std::size_t>(key)] = ++rank;
  return ranks;
}
