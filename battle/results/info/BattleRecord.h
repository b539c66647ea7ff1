#pragma once

#include "battle/vehicle/BattleEvents.h"

#include <optional>
#include <string>
#include <vector>

// The kill list of the running battle. It listens from the battle's beginning on.
class BattleRecord : public RunDatas<BattleRecord> {
public:
  void Begin(const std::string& battle = {});  // clears everything, unless the player returns to the same battle
  std::vector<std::string> Lines() const;      // in the colors of the side that a spectator watches now

private:
  struct Name {
    std::string text;
    int camp = 0;
    bool operator==(const Name&) const = default;
  };
  struct Line {
    std::string time;
    std::optional<Name> victim = {}, killer = {};
    std::vector<Name> helpers = {};
    const char* streak = nullptr;  // the killer's: id of a text
  };
  static Name NameOf(const VehicleBase& vehicle);
  void OnDeath(const BattleEvents::Death& death);
  void OnStreak(const BattleEvents::Streak& streak);

  std::string mBattle;  // its id
  std::vector<Line> mLines;
};
