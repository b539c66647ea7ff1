#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Player.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// What a battle has earned a player, before they are given it.
struct Earned {
  const Player& player;
  const BattleResult& result;
  const BattleResult::Of& of;
  PROTO_ARENA_LOGIC::TCurrencyReward exp, silver;  // `base` is what they did themselves
  int finds = 1;                                   // of materials
  Items found{};                                   // for certain, besides

  // Increases it by this share. The result shows a line with this text.
  void Add(PROTO_ARENA_LOGIC::TCurrencyReward& to, const std::string& text, int percent) const {
    if (const std::uint32_t more = to.base * std::uint32_t(percent) / 100)
      to.bonus.push_back({.name = text, .amount = more});
  }
};

// A feature that makes battles worth more registers its bonus:
//
//   lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
//     if (HasMonthlyCard(earned.player)) earned.Add(earned.silver, "ID_BattleMonthAward", 20);
//   });
struct Earnings {
  std::vector<std::function<void(Earned&)>> changes;
};

}  // namespace localserver
