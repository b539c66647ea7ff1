#pragma once

#include "localserver/activities/TaskBook.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// Rewards that players have earned in a day, week or season, and not claimed before it ended. All of a day come in one
// mail. Every `TaskBook` that counts something is included. For anything else:
//
//   lobby.Part<UnclaimedRewards>().Add("ID_Vip", [](const Player& player) {  // on the ended day: Lobby::OnDayEnded
//     return UnclaimedRewards::Ends(player, Period::Week) ? ClaimBoxes(player) : Items();
//   });
//
// Events have their own end: Activities::Steps::unclaimed. What ends for another reason, such as a membership, calls
// `Mail`. The mail says where its rewards come from: `from` is the id of a text.
class UnclaimedRewards {
public:
  explicit UnclaimedRewards(Lobby& lobby);

  using Claim = std::function<Items(const Player& player)>;  // marks everything as claimed, and returns it
  void Add(std::string_view from, Claim claim) { sources_.push_back({std::string(from), std::move(claim)}); }
  void Add(const TaskBook& book);

  static void Mail(const Player& player, std::string_view from, const Items& rewards);  // nothing if there are none

  // Whether the period ends with the day that is being settled.
  static bool Ends(const Player& player, Period period);

private:
  struct Source {
    std::string from;
    Claim claim;
  };
  std::vector<Source> sources_;
};

}  // namespace localserver
