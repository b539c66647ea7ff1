#pragma once

#include "core/util/Geometry.h"
#include "tests/rig/BattleRig.h"

#include <algorithm>
#include <map>
#include <utility>

// How far the copies of vehicles on other clients are from the original on their player's client, in the same game
// frame.
struct Distances {
  double sum = 0, worst = 0;
  int count = 0;
  void Watch(BattleRig& battle) {
    for (std::size_t player = 0; player < battle.games.size(); ++player)
      for (std::size_t id = 1; id <= battle.games.size(); ++id)
        places[battle[player].Frame()][{player, id}] = battle[player].Place(int(id));
    while (!places.empty() && places.begin()->second.size() == battle.games.size() * battle.games.size()) {
      for (const auto& [who, place] : places.begin()->second) {
        const auto& [player, id] = who;
        if (player + 1 == id) continue;
        const double away = GameUtil::DistanceWithoutY(place, places.begin()->second[{id - 1, id}]);
        sum += away;
        ++count;
        worst = std::max(worst, away);
      }
      places.erase(places.begin());
    }
    while (places.size() > 100) places.erase(places.begin());  // frames that a client has skipped
  }
  // by game frame, then by player and vehicle
  std::map<int, std::map<std::pair<std::size_t, std::size_t>, engine::Vec3>> places;
};
