#pragma once

#include "localserver/battle/Battle.h"
#include "tests/rig/BattleRig.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

// What a battle has brought the liar, and how much more of it would go unnoticed.
struct Gain {
  double value = 0, most = 0;
};
using Gains = std::map<std::string, Gain>;  // by what is counted, with its unit: "points dealt"

// What honest whole games have said in a battle. The server alone can hear it again in a few milliseconds, as it was or
// with changes, and equal seeds give equal battles. Nobody is destroyed: otherwise one change would make everything
// senseless that is said later.
class Recording {
public:
  static constexpr std::uint32_t kLiar = 1, kEnemy = 2, kMate = 3;  // vehicles of players
  static constexpr double kStep = 0.05;                             // s

  struct Said {
    int step = 0;            // of the clock
    std::uint32_t from = 0;  // the player's vehicle
    MessageObject message;
  };
  using Script = std::vector<Said>;  // by step
  // What the liar also says in a step.
  using Prompter = std::function<std::vector<MessageObject>(localserver::Battle&, int step)>;

  // `starts`: where vehicles are put at first; the others stay where they are. `direct` lets the players do something
  // in each step since then.
  Recording(BattleRig::Options options, double seconds, std::vector<localserver::Place> starts,
            const std::function<void(BattleRig&, int step)>& direct);
  Gains Play(const Script& script, std::uint32_t seed, const Prompter& more = {}) const;
  localserver::Place PlaceOf(std::uint32_t vehicle, int step) const;

  localserver::BattlePlan plan;
  Script said;
  int begin = 0, end = 0;  // steps of the fight
  std::map<std::string, int> refusals;

private:
  void PutAll(localserver::Battle& battle) const;

  const std::vector<localserver::Place> starts_;
  std::vector<std::vector<localserver::Place>> places_;  // of all vehicles, after each step of the fight
  std::set<std::uint32_t> driven_;                       // vehicles that the liar's game has driven
};
