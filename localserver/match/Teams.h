#pragma once

#include "localserver/match/Matchmaker.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/battle/RoomRules.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

struct StdCustomMatchConfig;

namespace localserver {

// Teams of players. A team exists until its last member leaves, also over several battles; it is kept in memory. All
// members get every change.
//
// A custom room (Rooms.cpp) is a team with two sides that fight each other by the room's rules.
class Teams {
public:
  explicit Teams(Lobby& lobby);

  struct Member {
    RoleId role = 0;
    std::uint32_t vehicle = 0;  // StdVehicle; 0: none yet
    bool ready = false;
    int moves = 0;                      // increases with each disconnection and reconnection
    std::uint32_t side = 0, place = 0;  // in a room: a CampGroup, and the place there
  };
  struct Room {
    std::uint32_t number = 0;  // for other players to find the room
    std::string name, password{};
    const StdCustomMatchConfig* map = nullptr;
    std::uint32_t rules = 0;  // EBattleMode
    std::uint32_t seats = 1;  // per side
    bool guests = false;      // spectators from outside are allowed
    std::string battle{};     // the last or current one
  };
  struct Line {
    PROTO_TEAM::TSM_CHAT_TEAM said;
    std::uint32_t number = 0;  // chosen by the sender
    std::vector<RoleId> to{};  // the recipients
  };
  struct Team {
    std::string id;
    const StdTeamMode* mode = nullptr;
    RoleId captain = 0;             // always counts as ready
    std::vector<Member> members{};  // in order of arrival
    // With these, which links in the chat contain, players can join; and until when.
    std::deque<std::pair<std::uint32_t, double>> tokens{};
    std::optional<Room> room{};
    std::deque<Line> lines{};    // the last ones, for members who reconnect
    std::set<RoleId> removed{};  // by the captain: only an invitation brings them back, no link or list
  };
  const Team* Of(RoleId role) const;
  // The player can be invited: not in or waiting for a battle, and without other players in their team.
  bool IsFree(const Player& player) const;
  void SendSummary(const Player& member) const;  // to the others in their team
  // A feature can refuse players who don't fit a team of its mode. They aren't members yet, except for the founder.
  using Admission = std::function<void(const Player& player, const Team& team)>;
  void OnJoin(Admission refuse) { admissions_.push_back(std::move(refuse)); }
  PROTO_TEAM::TSM_TEAM_INFO InfoOf(const Team& team) const;
  PROTO_TEAM::TSM_TEAM_CUSTOM_INFO RoomInfoOf(const Team& team) const;  // for members

  // Requests of members. They refuse what isn't possible.
  void Create(Player& player, std::int64_t mode);
  void Invite(Player& player, const std::vector<std::string>& roles);
  void Open(Player& player, std::uint32_t token);
  void Join(Player& player, const std::string& uid, std::uint32_t token, const std::string& password);
  void Expel(Player& player, const std::string& member);
  void Exit(Player& player);
  void ChangeCaptain(Player& player, const std::string& member);
  void ChangeMode(Player& player, std::int64_t mode);
  void ChangeVehicle(Player& player, std::uint32_t vehicle);
  // The player can't fight in this vehicle any more: a loan has ended, for example. They must choose another one.
  void LoseVehicle(const Player& player, std::uint32_t vehicle);
  void Ready(Player& player);  // or not ready any more
  void Fight(Player& player);
  // Sends a line to the team. In a room only to the player's side, unless `camp` is CAMP_ALL. With a `number`, a line
  // that is repeated after a reconnection is sent only once.
  void Say(Player& player, const std::string& text, std::uint32_t camp = 0, std::uint32_t number = 0);

  // Requests for rooms.
  void ListRooms(Player& player, std::uint32_t begin, std::uint32_t end) const;
  void SendRoom(Player& player, std::uint32_t number) const;
  void CreateRoom(Player& player, const PROTO_TEAM::TCM_TEAM_CREATE_CUSTOM& request);
  void ChangeRoom(Player& player, const PROTO_TEAM::TCM_TEAM_CHANGE_CUSTOM& request);
  void JoinRoom(Player& player, std::uint32_t number, const std::string& password);  // number 0: any open room
  void Sit(Player& player, std::uint32_t side, std::uint32_t place);
  bool AdmitsGuests(RoleId role) const;  // whether the player's room allows spectators from outside
  void MakeUpRooms(int count);           // empty rooms, for testing the list

private:
  using Place = std::pair<std::uint32_t, std::uint32_t>;  // side, and place there
  Team* Find(RoleId role);
  bool IsAsked(RoleId who, RoleId by) const;
  // Why the player can't be invited; 0: they can.
  PROTO_TEAM::EInvitationErr WhyNot(const Player& player, const Team& team) const;
  // Those who have invited the player needn't wait for an answer.
  void TellInviters(const Player& invited, PROTO_TEAM::EInvitationErr why);
  void NeedFree(const Player& player, const Team* into);
  void Admit(Player& player, Team& team);                    // refuses if the player or the team isn't free
  void Greet(const Player& player, const Team& team) const;  // sends the team's data to a new or returning member
  static std::uint32_t PlacesOn(const Room& room, std::uint32_t side) {
    return side < CAMP_WATCH ? room.seats : side == CAMP_WATCH && room.guests ? kRoomGuests : 0;
  }
  // A free place, if possible on this side; otherwise on the one with fewer players.
  std::optional<Place> PlaceIn(const Team& team, std::uint32_t wanted = CAMP_ALL) const;
  Team& Need(const Player& player);  // refuses players without a team
  Team& NeedCaptain(const Player& player);
  Member& MemberOf(Team& team, RoleId role);
  PROTO_TEAM::stTeamMember Describe(const Team& team, const Member& member) const;
  template <class T> void Send(const Team& team, const T& record, RoleId except = 0) const {
    for (const Member& one : team.members)
      if (one.role != except) lobby_.Of(one.role).Send(record);
  }
  // The same with the current state of a member: to them at once, to the others as `Lobby::TellOthers` does.
  template <class F> void Tell(const std::string& what, const Team& team, const Member& member, F change) {
    lobby_.Of(member.role).Send(change(team, member));
    lobby_.schedule.TellOthers(what + " of " + std::to_string(member.role), [this, role = member.role, change] {
      if (Team* in = Find(role)) Send(*in, change(*in, MemberOf(*in, role)), role);
    });
  }
  void StopWaiting(const Team& team);
  void TellReadiness(const Team& team, const Member& member);
  void SetReady(Team& team, Member& member, bool ready);
  void SetCaptain(Team& team, RoleId role);
  void Remove(Team& team, RoleId role);  // and notifies the others
  void Away(Player& player);
  void Back(Player& player);
  void GiveUp(RoleId role, int moves);
  static void SendLine(const Player& player, const Line& line);

  template <class Request> Room RoomOf(const Request& request) const;
  PROTO_TEAM::TCUSTOMTEAM CardOf(const Team& team) const;
  PROTO_TEAM::TCUSTOMTEAM CardFor(const Player& stranger, const Team& team) const;
  bool IsFighting(const Team& team) const;
  // A spectator's ticket for the room's battle.
  std::optional<PROTO_MATCH::TSM_ROOM_FIGHT_START> CallOfGuest(const Player& guest, const Team& team) const;
  bool MayEnter(const Team& team) const { return team.room && !IsFighting(team) && PlaceIn(team); }
  void NeedPassword(const Player& player, const Room& room, const std::string& typed) const;
  void FightInRoom(Team& team);

  Lobby& lobby_;
  Matchmaker& matchmaker_;
  void NeedAdmission(const Player& player, const Team& team) const {
    for (const Admission& refuse : admissions_) refuse(player, team);
  }
  std::vector<Admission> admissions_;
  std::vector<std::unique_ptr<Team>> teams_;
  struct Invitation {
    double end = 0;     // Clock::Now()
    bool gone = false;  // the invited player has left, joined another team or begun a battle: they can be asked again
  };
  std::map<std::pair<RoleId, RoleId>, Invitation> asked_;  // invited player and inviter
  std::uint64_t last_ = 0, lastLine_ = 0;
  std::uint32_t lastRoom_ = 0;
};

}  // namespace localserver
