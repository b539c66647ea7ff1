#include "localserver/match/Teams.h"

#include "base/Clock.h"
#include "battle/rules/ClassLimits.h"
#include "localserver/ChatLine.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <ranges>

namespace localserver {

using namespace PROTO_TEAM;

namespace {

constexpr double kInvitation = 60, kToken = 600, kPlaceKept = 60;  // s
constexpr std::size_t kMostInvited = 20;                           // by one request

std::uint32_t MatchModeOf(const Teams::Team& team) { return std::uint32_t(team.mode->battle_mode); }

const StdTeamMode& NeedMode(std::int64_t id) {
  const auto* mode = GetMetaData<StdTeamMode>(id);
  if (!mode) throw Refused(eTeam_NoMode);
  return *mode;
}

// Screens show a tenth of it.
std::uint32_t ScoreOf(std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  return row ? std::uint32_t(10 * row->vehiclescore) : 0;
}

std::uint32_t RankOf(const Player& player, std::uint32_t vehicle) {
  for (const Garage::Owned& one : Garage::All(player))
    if (one.vehicle == vehicle) return one.rank;
  return 0;
}

}  // namespace

Teams::Teams(Lobby& lobby) : lobby_(lobby), matchmaker_(lobby.Part<Matchmaker>()) {
  lobby.OnLeave([this](Player& player) { Away(player); });
  lobby.OnEntered([this](Player& player) { Back(player); });
  // Whether they fight now or not: next time everybody says anew that he is ready.
  matchmaker_.OnDone([this](const std::string& unit, bool) {
    const auto team = std::ranges::find(teams_, unit, [](const auto& one) { return one->id; });
    if (team == teams_.end()) return;
    for (Member& member : (*team)->members) SetReady(**team, member, false);
  });
}

// ---- who is who

Teams::Team* Teams::Find(RoleId role) {
  for (const auto& team : teams_)
    if (std::ranges::find(team->members, role, &Member::role) != team->members.end()) return team.get();
  return nullptr;
}
const Teams::Team* Teams::Of(RoleId role) const { return const_cast<Teams*>(this)->Find(role); }

Teams::Team& Teams::Need(const Player& player) {
  Team* team = Find(player.role);
  if (!team) throw Refused(eTeam_Gone);
  return *team;
}
Teams::Team& Teams::NeedCaptain(const Player& player) {
  Team& team = Need(player);
  if (team.captain != player.role) throw Refused(eTeam_NotCaptain);
  return team;
}
Teams::Member& Teams::MemberOf(Team& team, RoleId role) {
  const auto member = std::ranges::find(team.members, role, &Member::role);
  if (member == team.members.end()) throw Refused(eTeam_NoMember);
  return *member;
}

stTeamMember Teams::Describe(const Team& team, const Member& member) const {
  const bool captain = member.role == team.captain;
  return {.MemberID = lobby_.Of(member.role).Uid(),
          .VehicleID = member.vehicle,
          .VehicleRank = RankOf(lobby_.Of(member.role), member.vehicle),
          .IsCaptain = captain,
          .IsReady = captain || member.ready,
          .VehicleScore = ScoreOf(member.vehicle),
          .unNumID = std::uint64_t(member.role)};
}
TSM_TEAM_INFO Teams::InfoOf(const Team& team) const {
  TSM_TEAM_INFO info{.StdModeID = std::uint32_t(team.mode->mode_id), .TeamID = team.id};
  for (const Member& member : team.members) info.Members.push_back(Describe(team, member));
  return info;
}

// ---- coming and going

void Teams::Create(Player& player, std::int64_t mode) {
  if (Find(player.role) || matchmaker_.UnitOf(player.role)) throw Refused(eTeam_InTeam);
  Team team{.id = "T" + std::to_string(++last_), .mode = &NeedMode(mode), .captain = player.role};
  team.members.push_back({.role = player.role});
  teams_.push_back(std::make_unique<Team>(std::move(team)));
  player.Send(InfoOf(*teams_.back()));
}

void Teams::Invite(Player& player, const std::vector<std::string>& roles) {
  Team& team = Need(player);
  TSM_TEAM_INVITATION_ERR errors;
  for (const std::string& uid : roles | std::views::take(kMostInvited)) {
    const auto whom = lobby_.Online(RoleOf(uid));
    if (!whom) errors.Err.push_back({.RoleID = uid, .Err = EIErr_RoleNotFind});
    else if (Find(whom->role) || matchmaker_.IsBusy(*whom)) errors.Err.push_back({.RoleID = uid, .Err = EIErr_RoleInTeam});
    else {
      team.invited[whom->role] = Clock::Now() + kInvitation;
      whom->Send(TSM_TEAM_INVITATION{.InvitationRoleID = player.Uid(),
                                     .StdModeID = std::uint32_t(team.mode->mode_id),
                                     .Password = "",
                                     .MatchMode = MatchModeOf(team)});
    }
  }
  if (!errors.Err.empty()) player.Send(std::move(errors));
}

void Teams::Open(Player& player, std::uint32_t token) {
  Team& team = NeedCaptain(player);
  team.token = token;
  team.tokenEnds = Clock::Now() + kToken;
}

void Teams::Join(Player& player, const std::string& whom, std::uint32_t token) {
  // 300 makes his client forget the team that it has: only who is in none may hear it.
  if (Find(player.role) || matchmaker_.UnitOf(player.role)) throw Refused(eTeam_InTeam);
  Team* team = Find(RoleOf(whom));
  if (!team) throw Refused(eTeam_Gone);
  const auto invited = team->invited.find(player.role);
  const bool asked = invited != team->invited.end() && invited->second >= Clock::Now();
  const bool knows = token != 0 && token == team->token && team->tokenEnds >= Clock::Now();
  if (!asked && !knows) throw Refused(eTeam_Late);
  if (matchmaker_.Waits(team->id)) throw Refused(eTeam_Busy);
  if (std::int64_t(team->members.size()) >= team->mode->team_count) throw Refused(eTeam_Full);
  team->invited.erase(player.role);
  const Member& member = team->members.emplace_back(player.role);
  player.Send(InfoOf(*team));
  Tell(*team, TSM_TEAM_ADD{.Members = Describe(*team, member), .MatchMode = MatchModeOf(*team)}, player.role);
}

void Teams::Remove(Team& team, RoleId role) {
  StopWaiting(team);
  std::erase_if(team.members, [&](const Member& one) { return one.role == role; });
  if (team.members.empty()) {
    std::erase_if(teams_, [&](const auto& one) { return one.get() == &team; });
    return;
  }
  if (team.captain == role) {
    team.captain = team.members.front().role;
    Tell(team, TSM_TEAM_CAPTAIN_CHG{.MemberID = lobby_.Of(team.captain).Uid(), .MatchMode = MatchModeOf(team)});
  }
  Tell(team, TSM_TEAM_DEL{.MemberID = lobby_.Of(role).Uid(), .MatchMode = MatchModeOf(team)});
}

void Teams::Expel(Player& player, const std::string& member) {
  Team& team = NeedCaptain(player);
  const RoleId role = MemberOf(team, RoleOf(member)).role;
  if (role == player.role) throw Refused(eTeam_NoMember);
  Remove(team, role);
  lobby_.Of(role).Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXPEL);
}

void Teams::Exit(Player& player) {
  Remove(Need(player), player.role);
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT);
}

// Who drops out keeps his place for a while.
void Teams::Away(Player& player) {
  Team* team = Find(player.role);
  if (!team) return;
  StopWaiting(*team);
  SetReady(*team, MemberOf(*team, player.role), false);
  GiveUp(player.role);
}
void Teams::GiveUp(RoleId role) {
  lobby_.After(kPlaceKept, [this, role] {
    Team* team = Find(role);
    if (!team || lobby_.Online(role)) return;
    if (matchmaker_.IsBusy(lobby_.Of(role))) return GiveUp(role);  // he may still come back into his battle
    Remove(*team, role);
  });
}
void Teams::Back(Player& player) {
  if (const Team* team = Find(player.role)) player.Send(InfoOf(*team));
}

// ---- what the team agrees on

void Teams::StopWaiting(const Team& team) {
  if (matchmaker_.Waits(team.id)) matchmaker_.Drop(team.id);
}

void Teams::SetReady(Team& team, Member& member, bool ready) {
  if (member.role == team.captain || member.ready == ready) return;
  member.ready = ready;
  Tell(team, TSM_TEAM_READY{.MemberID = lobby_.Of(member.role).Uid(), .MatchMode = MatchModeOf(team), .IsReady = ready});
}

void Teams::ChangeCaptain(Player& player, const std::string& whom) {
  Team& team = NeedCaptain(player);
  const Member& next = MemberOf(team, RoleOf(whom));
  if (next.role == team.captain) return;
  StopWaiting(team);
  MemberOf(team, team.captain).ready = false;
  team.captain = next.role;
  Tell(team, TSM_TEAM_CAPTAIN_CHG{.MemberID = whom, .MatchMode = MatchModeOf(team)});
}

void Teams::ChangeMode(Player& player, std::int64_t mode) {
  Team& team = NeedCaptain(player);
  const StdTeamMode& next = NeedMode(mode);
  if (matchmaker_.Waits(team.id)) throw Refused(eTeam_Busy);
  if (std::int64_t(team.members.size()) > next.team_count) throw Refused(eTeam_Full);
  team.mode = &next;
  for (Member& member : team.members) member.ready = false;
  Tell(team, TSM_TEAM_CHANGE_MODE{.StdModeID = std::uint32_t(next.mode_id)});
}

void Teams::ChangeVehicle(Player& player, std::uint32_t vehicle) {
  Team& team = Need(player);
  Member& member = MemberOf(team, player.role);
  if (vehicle != 0 && vehicle != member.vehicle) {
    if (member.ready && team.captain != player.role) throw Refused(eTeam_IsReady);
    Garage::Chosen(player, vehicle);  // must be his
  }
  if (vehicle != member.vehicle) StopWaiting(team);  // it would fight in the old one
  member.vehicle = vehicle;
  const stTeamMember now = Describe(team, member);
  Tell(team, TSM_TEAM_CHANGE_VEHICLE{.MemberID = now.MemberID,
                                     .VehicleID = now.VehicleID,
                                     .VehicleRank = now.VehicleRank,
                                     .VehicleScore = now.VehicleScore,
                                     .MatchMode = MatchModeOf(team)});
}

void Teams::Ready(Player& player) {
  Team& team = Need(player);
  Member& member = MemberOf(team, player.role);
  if (team.captain == player.role) return;
  if (!member.vehicle && !member.ready) throw Refused(eTeam_NoVehicle);
  StopWaiting(team);
  SetReady(team, member, !member.ready);
}

void Teams::Fight(Player& player) {
  Team& team = NeedCaptain(player);
  if (matchmaker_.Waits(team.id) || matchmaker_.Recall(player)) return;
  std::vector<Matchmaker::Fighter> fighters;
  std::vector<std::uint32_t> vehicles;
  for (const Member& member : team.members) {
    if (!member.vehicle || (!member.ready && member.role != team.captain)) throw Refused(eTeam_NoVehicle);
    if (matchmaker_.IsBusy(lobby_.Of(member.role))) throw Refused(eTeam_Busy);
    fighters.push_back({member.role, member.vehicle});
    vehicles.push_back(member.vehicle);
  }
  if (!ClassLimitsOf(team.mode->mode_id, vehicles).Met()) throw Refused(eTeam_Limits);
  matchmaker_.Enter(team.id, *team.mode, std::move(fighters));
}

void Teams::Say(Player& player, const std::string& text) {
  const Team& team = Need(player);
  if (const std::string line = ChatLine(text); !line.empty())
    Tell(team, TSM_CHAT_TEAM{.RoleID = player.Uid(), .TextContent = line, .MatchMode = MatchModeOf(team), .unShowGroup = 0});
}

}  // namespace localserver
