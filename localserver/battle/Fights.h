#pragma once

#include "localserver/battle/Battles.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_MATCH.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// Between lobby and battles: calls players into theirs, and back. Everybody who starts battles does it here:
//
//   lobby.Part<Fights>().Start(plan);  // SeatPlan::role is Player::Uid()
class Fights {
public:
  explicit Fights(Lobby& lobby);

  // The players are told at once, unless whoever starts it tells them with `CallOf`.
  std::string Start(BattlePlan plan, bool call = true);
  PROTO_MATCH::TSM_ROOM_FIGHT_START CallOf(const std::string& role);  // with a new code each time
  bool IsFighting(const Player& player) { return battles.Of(player.Uid()) != nullptr; }

  // What a battle brings its players: in one transaction, before they hear of the end. What is written into
  // `BattleResult::Of::report` is shown to them.
  void OnEnded(std::function<void(BattleResult&)> give) { ended_.push_back(std::move(give)); }

  Battles battles;

private:
  void Release(const std::string& role);
  void Enter(Player& player);

  Lobby& lobby_;
  std::vector<std::function<void(BattleResult&)>> ended_;
};

}  // namespace localserver
