#pragma once

#include "base/Clock.h"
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

  // This percentage of the whole pay, to which other bonuses don't belong.
  static std::uint32_t PartOf(const PROTO_ARENA_LOGIC::TCurrencyReward& pay, int percent) {
    return std::uint32_t((WithoutBonuses(pay) * percent + 50) / 100);
  }
  // Adds it as a bonus. The result shows it in a line with this text.
  void Add(PROTO_ARENA_LOGIC::TCurrencyReward& to, const std::string& text, int percent) const {
    const std::uint32_t more = PartOf(to, percent);
    if (!more) return;
    to.stat += more;
    to.bonus.push_back({.name = text, .amount = more});
  }
};

// A feature that increases the earnings registers its bonus:
//
//   lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
//     if (SubscriptionOf(earned.player).Active(earned.Begun())) earned.Add(earned.exp, "ID_BattleSubscription", 5);
//   });
struct Earnings {
  std::vector<std::function<void(Earned&)>> changes;
};

}  // namespace localserver
