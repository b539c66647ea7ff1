#pragma once

#include "localserver/match/Matchmaker.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// Who plays together. A team lasts until its last member leaves it, battle after battle; it lives in memory. The members hear
// of every change, and what they hear adds up to the same team at each of them.
class Teams {
public:
  explicit Teams(Lobby& lobby);

  struct Member {
    RoleId role = 0;
    std::uint32_t vehicle = 0;  // StdVehicle; 0: none yet
    bool ready = false;
    int moves = 0;  // counts up whenever he drops out or is back
  };
  struct Team {
    std::string id;
    const StdTeamMode* mode = nullptr;
    RoleId captain = 0;            // always counts as ready
    std::vector<Member> members{};  // in the order in which they came
    std::uint32_t token = 0;       // whoever names it may come in
    double tokenEnds = 0;
  };
  const Team* Of(RoleId role) const;
  // Others may ask him to come: he is on no way into a battle, and at most alone in a team.
  bool IsFree(const Player& player) const;
  PROTO_TEAM::TSM_TEAM_INFO InfoOf(const Team& team) const;

  // What the members ask for. Each refuses what can't be.
  void Create(Player& player, std::int64_t mode);
  void Invite(Player& player, const std::vector<std::string>& roles);
  void Open(Player& player, std::uint32_t token);
  void Join(Player& player, const std::string& whom, std::uint32_t token);
  void Expel(Player& player, const std::string& member);
  void Exit(Player& player);
  void ChangeCaptain(Player& player, const std::string& member);
  void ChangeMode(Player& player, std::int64_t mode);
  void ChangeVehicle(Player& player, std::uint32_t vehicle);
  void Ready(Player& player);  // or no longer
  void Fight(Player& player);
  void Say(Player& player, const std::string& text);

private:
  Team* Find(RoleId role);
  bool IsAsked(RoleId who, RoleId by) const;
  PROTO_TEAM::EInvitationErr WhyNot(const Player& whom, const Team& team) const;  // he can't be invited into it; 0: he can
  Team& Need(const Player& player);       // refuses who is in none
  Team& NeedCaptain(const Player& player);
  Member& MemberOf(Team& team, RoleId role);
  PROTO_TEAM::stTeamMember Describe(const Team& team, const Member& member) const;
  template <class T> void Tell(const Team& team, const T& record, RoleId except = 0) const {
    for (const Member& one : team.members)
      if (one.role != except) lobby_.Of(one.role).Send(record);
  }
  void StopWaiting(const Team& team);
  void SetReady(Team& team, Member& member, bool ready);
  void Remove(Team& team, RoleId role);  // the others hear it
  void Away(Player& player);
  void Back(Player& player);
  void GiveUp(RoleId role, int moves);

  Lobby& lobby_;
  Matchmaker& matchmaker_;
  std::vector<std::unique_ptr<Team>> teams_;
  std::map<std::pair<RoleId, RoleId>, double> asked_;  // who by whom: until when he may come
  std::uint64_t last_ = 0;
};

}  // namespace localserver
