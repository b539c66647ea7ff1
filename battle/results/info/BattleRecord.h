#pragma once

#include "battle/vehicle/BattleEvents.h"

#include <string>
#include <vector>

// The kill list of the running battle, as formatted lines. It listens from the battle's beginning on.
class BattleRecord : public RunDatas<BattleRecord> {
public:
  void Begin(const std::string& battle = {});  // clears everything, unless the player returns to the same battle
  const std::vector<std::string>& Lines() const { return mLines; }

private:
  void OnDeath(const BattleEvents::Death& death);
  void OnStreak(const BattleEvents::Streak& streak);

  std::string mBattle;  // its id
  std::vector<std::string> mLines;
};
