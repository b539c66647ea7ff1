#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_FRIEND.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

namespace localserver {

// Friends and blocked players. One per lobby: lobby.Part<Friends>().
//
// Friendship is mutual. The first 20 players of a server are friends from the start, so that a small group needs no
// requests; they can end these friendships.
class Friends {
public:
  static constexpr std::size_t kMost = 50;  // maximum per player

  explicit Friends(Lobby& lobby);

  bool Are(RoleId a, RoleId b) const;
  // Whether `role` blocks `other`: check it before delivering anything between players.
  bool Blocks(RoleId role, RoleId other) const;
  std::vector<RoleId> Of(RoleId role) const;
  template <class T> void Send(RoleId of, const T& record) const {  // to all friends who are online
    for (const RoleId one : Of(of))
      if (const auto here = lobby_.Online(one)) here->Send(record);
  }
  // After a change of the player's summary; also to their team.
  void SendSummary(const Player& player);

  // Requests. They refuse what isn't possible.
  void Ask(Player& player, RoleId other);
  void Agree(Player& player, RoleId other);
  void Refuse(Player& player, RoleId other);
  void End(Player& player, RoleId other);
  void Block(Player& player, RoleId other);
  void Unblock(Player& player, RoleId other);
  void Propose(Player& player, std::size_t count);  // friend suggestions

  // For what friends share: called with both, once they aren't friends any more.
  void OnEnd(std::function<void(const Player&, const Player&)> ended) { ended_.push_back(std::move(ended)); }

  // For other requests between players: called when the first blocks the second.
  void OnBlock(std::function<void(const Player&, const Player&)> blocked) { blocked_.push_back(std::move(blocked)); }

  // Messages without a request.
  void Introduce(const Player& newcomer) const;  // to the first players of the server
  void SendLists(const Player& player) const;
  void SendState(const Player& player);         // after a change of the player's online state
  void SendFights(const Player& player) const;  // which friends can be watched, after the player's own battle

private:
  PROTO_FRIEND::TSM_FRIEND_LIST ListOf(const Player& player) const;
  void SendStateNow(const Player& player);
  std::uint32_t StateOf(const Player& player) const;  // the value of TFriendInfo::fightingStatus
  // How `watcher` can watch this player. Empty unless the player is in a battle that allows spectators.
  proto::One<PROTO_FRIEND::TFightInfo> FightOf(const Player& player, const Player& watcher) const;
  PROTO_FRIEND::TSM_FRIEND_FIGHTINFO_UPDATE NewsOf(const Player& player, const Player& to) const;
  std::vector<RoleId> Asking(RoleId role) const;  // friend requests to this role
  std::vector<RoleId> BlockedBy(RoleId role) const;
  bool HasRoom(RoleId role) const { return Of(role).size() < kMost; }
  bool DropRequest(RoleId from, RoleId to) const;  // and notifies the recipient. False: there was no request
  void Join(const Player& a, const Player& b) const;
  bool Sever(const Player& a, const Player& b) const;

  Lobby& lobby_;
  std::vector<std::function<void(const Player&, const Player&)>> ended_, blocked_;
  std::map<RoleId, std::set<RoleId>> proposed_;  // suggested players since the last complete list
  std::map<RoleId, std::uint32_t> states_;       // online states that were sent to friends; 0 isn't stored
};

}  // namespace localserver
