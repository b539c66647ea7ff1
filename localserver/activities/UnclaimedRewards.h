#pragma once

#include "localserver/activities/TaskBook.h"

#include <functional>
#include <vector>

namespace localserver {

// Rewards that players have earned in a day, week or season, and not claimed before it ended. All of a day come in one
// mail. Every `TaskBook` that counts something is included. For anything else:
//
//   lobby.Part<UnclaimedRewards>().Add([](const Player& player) {  // on the ended day: Lobby::OnDayEnded
//     return UnclaimedRewards::Ends(player, Period::Week) ? ClaimBoxes(player) : Items();
//   });
//
// Events have their own end: Activities::Steps::unclaimed. What ends for another reason, such as a membership, calls
// `Mail`.
class UnclaimedRewards {
public:
  explicit UnclaimedRewards(Lobby& lobby);

  using Claim = std::function<Items(const Player& player)>;  // marks everything as claimed, and returns it
  void Add(Claim claim) { claims_.push_back(std::move(claim)); }
  void Add(const TaskBook& book);

  static void Mail(const Player& player, const Items& rewards);  // nothing if there are none

  // Whether the period ends with the day that is being settled.
  static bool Ends(const Player& player, Period period);

private:
  std::vector<Claim> claims_;
};

}  // namespace localserver
