#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Player.h"
#include "rules/battle/BattleRewards.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// The earnings of a player from one battle, before they are paid.
struct Earned {
  const Player& player;
  const BattleResult& result;
  const BattleResult::Of& of;
  PROTO_ARENA_LOGIC::TCurrencyReward exp, silver;
  int finds = 1;  // multiplier for random materials
  Items found{};  // additional guaranteed items

  // What the player had paid for when the fight began counts to its end.
  std::int64_t Begun() const { return Clock::UnixTime() - result.seconds; }

  // Adds a bonus of this percentage of the whole pay, to which other bonuses don't belong. The result shows it in a
  // line with this text.
  void Add(PROTO_ARENA_LOGIC::TCurrencyReward& to, const std::string& text, int percent) const {
    if (const auto more = std::uint32_t((WithoutBonuses(to) * percent + 50) / 100))
      to.bonus.push_back({.name = text, .amount = more});
  }
};

// A feature that increases the earnings registers its bonus:
//
//   lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
//     if (MonthlyCardOf(earned.player).Active(earned.Begun())) earned.Add(earned.silver, "ID_BattleMonthAward", 20);
//   });
struct Earnings {
  std::vector<std::function<void(Earned&)>> changes;
};

}  // namespace localserver
