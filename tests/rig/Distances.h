#pragma once

#include "core/util/Geometry.h"
#include "tests/rig/BattleRig.h"

#include <algorithm>
#include <deque>
#include <map>
#include <utility>

// How far the copies of vehicles on other clients are from the original on their player's client, in the same game
// frame, and how much more they jerk.
struct Distances {
  static constexpr std::size_t kLasts = 10;  // game frames
  double sum = 0, worst = 0;
  double lasting = 0;  // the worst that lasted for half a second
  int count = 0;
  static constexpr double kElsewhere = 5;  // metres
  int longest = 0;                         // game frames for which somebody was seen so far away
  static constexpr double kHop = 0.7;      // metres
  int hops = 0;                            // how often somebody was seen so much too high or low, beside their place
  static constexpr double kJerk = 0.25;    // metres per game frame, which is 5 m/s
  // How often others saw a vehicle's speed change by so much more at once than its own player did within half a second.
  int jerks = 0;
  void Watch(BattleRig& battle) {
    for (std::size_t player = 0; player < battle.games.size(); ++player)
      for (std::size_t id = 1; id <= battle.games.size(); ++id) {
        places[battle[player].Frame()][{player, id}] = battle[player].Place(int(id));
        Picture& last = pictures[{player, id}];
        const engine::Vec3 place = battle[player].Shown(int(id)), way = place - std::exchange(last.place, place);
        last.changes.push_back(Distance(way, std::exchange(last.way, way)));
        if (last.changes.size() > 2 * kLasts + 1) last.changes.pop_front();
      }
    for (const auto& [who, last] : pictures)
      jerks += last.changes.size() > 2 * kLasts &&
               last.changes[kLasts] > kJerk + std::ranges::max(pictures[{who.second - 1, who.second}].changes);
    while (!places.empty() && places.begin()->second.size() == battle.games.size() * battle.games.size()) {
      for (const auto& [who, place] : places.begin()->second) {
        const auto& [player, id] = who;
        if (player + 1 == id) continue;
        const engine::Vec3 truth = places.begin()->second[{id - 1, id}];
        const double away = GameUtil::DistanceWithoutY(place, truth);
        sum += away;
        ++count;
        hops += std::abs(place.y - truth.y) > kHop + 2 * away;  // slopes are less steep
        worst = std::max(worst, away);
        int& frames = elsewhere[who];
        frames = away > kElsewhere ? frames + 1 : 0;
        longest = std::max(longest, frames);
        std::deque<double>& last = lately[who];
        last.push_back(away);
        if (last.size() > kLasts) last.pop_front();
        if (last.size() == kLasts) lasting = std::max(lasting, std::ranges::min(last));
      }
      places.erase(places.begin());
    }
    while (places.size() > 100) places.erase(places.begin());  // frames that a client has skipped
  }
  struct Picture {
    engine::Vec3 place, way;     // way: since the picture before
    std::deque<double> changes;  // of the way, lately
  };
  std::map<std::pair<std::size_t, std::size_t>, Picture> pictures;  // the last ones, by player and vehicle
  // by game frame, then by player and vehicle
  std::map<int, std::map<std::pair<std::size_t, std::size_t>, engine::Vec3>> places;
  std::map<std::pair<std::size_t, std::size_t>, std::deque<double>> lately;
  std::map<std::pair<std::size_t, std::size_t>, int> elsewhere;
};
