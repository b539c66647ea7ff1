#include "localserver/match/Teams.h"

#include "base/Clock.h"
#include "localserver/ChatLine.h"
#include "localserver/activities/Activities.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/lobby/Guide.h"
#include "localserver/match/Calendar.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Chat.h"
#include "localserver/social/Friends.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/battle/ClassLimits.h"
#include "rules/battle/ModeFunctions.h"
#include "rules/battle/RoomRules.h"
#include "rules/battle/TeamVehicle.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

namespace localserver {

using namespace PROTO_TEAM;

namespace {

constexpr double kInvitation = 60, kToken = 600, kPlaceKept = 60;  // s
constexpr std::size_t kMostInvited = 120;                          // in one request: all friends, and all of a guild
constexpr std::size_t kMostTokens = 60;                            // as games post them in ten minutes
constexpr std::size_t kLikeOneLine = 20;                           // as many count as a line of chat

std::uint32_t MatchModeOf(const Teams::Team& team) { return std::uint32_t(team.mode->battle_mode); }

FunctionType FunctionOf(const StdTeamMode& mode) { return FunctionOfMode(EMatchMode(mode.battle_mode)); }

void NeedFunctions(const Player& player, const StdTeamMode& mode) {
  player.Need(FunctionType::Team);
  player.Need(FunctionOf(mode));
}

// A mode that the player may choose. Custom rooms are created in another way.
const StdTeamMode& NeedMode(const Player& player, std::int64_t id) {
  const auto* mode = GetMetaData<StdTeamMode>(id);
  if (!mode || EMatchMode(mode->battle_mode) == EMatchMode::EMatchModeCustom) throw Refused(eTeam_NoMode);
  NeedFunctions(player, *mode);
  return *mode;
}

}  // namespace

Teams::Teams(Lobby& lobby) : lobby_(lobby), matchmaker_(lobby.Part<Matchmaker>()) {
  lobby.OnLeave([this](Player& player) { Away(player); });
  lobby.OnEntered([this](Player& player) { Back(player); });
  lobby.OnDelete([this](Player& player) {
    if (Find(player.role)) Exit(player);
  });
  // After each wait for a battle, even a cancelled one, all members must say again that they are ready.
  matchmaker_.OnDone([this](const std::string& unit) {
    const auto team = std::ranges::find(teams_, unit, [](const auto& one) { return one->id; });
    if (team == teams_.end()) return;
    for (Member& member : (*team)->members) SetReady(**team, member, false);
  });
  lobby.Part<Fights>().OnBegun(
      [this](const std::string& uid) { TellInviters(lobby_.Of(RoleOf(uid)), EIErr_RoleInTeam); });
  lobby.Part<Fights>().OnReleased([this](const std::string& uid, const std::string&) {
    const RoleId role = RoleOf(uid);
    Team* team = Find(role);
    if (!team) return;
    // A mission may have changed the victories that the team shows.
    if (IsMission(EMatchMode(team->mode->battle_mode))) lobby_.Of(role).Send(InfoOf(*team));
    // Players who lost their connection in the battle can still come back to read its result.
    if (!lobby_.Online(role)) GiveUp(role, ++MemberOf(*team, role).moves);
  });
}

// ---- teams and members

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
  const auto mode = EMatchMode(team.mode->battle_mode);
  const bool endless = mode == EMatchMode::EMatchModeInfinite;
  const Player player = lobby_.Of(member.role);
  const auto vehicle = Garage::Find(player, member.vehicle);
  return {
      .MemberID = player.Uid(),
      .VehicleID = member.vehicle,
      .VehicleRank = vehicle ? vehicle->rank : 0,
      .IsCaptain = captain,
      .IsReady = captain || member.ready,
      // Screens show a tenth of the score.
      .VehicleScore = vehicle ? std::uint32_t(std::lround(10 * VehicleScore(Garage::SetupOf(player, *vehicle)))) : 0,
      .PveFightCount =
          IsMission(mode) && !endless ? Calendar::Victories(player, MatchModeOf(team)) : std::vector<std::uint32_t>{},
      .unGroup = member.side,
      .UMemberID = member.place,
      .unNumID = std::uint64_t(member.role),
      .EndlessRound = endless ? std::uint32_t(Calendar::BestWave(player)) : 0};
}
TSM_TEAM_INFO Teams::InfoOf(const Team& team) const {
  TSM_TEAM_INFO info{.StdModeID = std::uint32_t(team.mode->mode_id), .TeamID = team.id};
  for (const Member& member : team.members) info.Members.push_back(Describe(team, member));
  return info;
}

// ---- joining and leaving

void Teams::Create(Player& player, std::int64_t mode) {
  if (Find(player.role) || matchmaker_.UnitOf(player.role)) throw Refused(eTeam_InTeam);
  Team team{.id = "T" + std::to_string(++last_), .mode = &NeedMode(player, mode), .captain = player.role};
  team.members.push_back({.role = player.role});
  NeedAdmission(player, team);
  teams_.push_back(std::make_unique<Team>(std::move(team)));
  player.Send(InfoOf(*teams_.back()));
}

bool Teams::IsFree(const Player& player) const {
  const Team* team = Of(player.role);
  return (!team || team->members.size() == 1) && !matchmaker_.IsBusy(player);
}

void Teams::SendSummary(const Player& member) const {
  if (const Team* team = Of(member.role)) Send(*team, lobby_.Part<Abstracts>().Of(member), member.role);
}

bool Teams::IsAsked(RoleId who, RoleId by) const {
  const auto asked = asked_.find({who, by});
  return asked != asked_.end() && asked->second.end >= Clock::Now();
}

EInvitationErr Teams::WhyNot(const Player& player, const Team& team) const {
  if (!lobby_.Online(player.role)) return EIErr_RoleNotFind;
  if (!IsFree(player) || Of(player.role) == &team) return EIErr_RoleInTeam;
  if (IsInGuide(player)) return EIErr_RoleIsLed;
  if (!player.MayUse(FunctionType::Team) || !player.MayUse(FunctionOf(*team.mode))) return EIErr_RoleRankLow;
  try {
    NeedAdmission(player, team);
  } catch (const Refused&) {
    return EIErr_RoleNotFind;
  }
  return {};
}

// A player can't invite another one twice, even from different teams, until the first invitation is answered or has
// expired.
void Teams::Invite(Player& player, const std::vector<std::string>& roles) {
  const Team& team = Need(player);
  for (std::size_t i = 0; i < std::min(roles.size(), kMostInvited); i += kLikeOneLine)
    lobby_.Part<Chat>().NeedPause(player, eRoom_TooFast);
  std::erase_if(asked_, [](const auto& one) { return one.second.end < Clock::Now(); });
  TSM_TEAM_INVITATION_ERR errors;
  for (const std::string& uid : roles | std::views::take(kMostInvited)) {
    const Player other = lobby_.Of(RoleOf(uid));
    if (const auto before = asked_.find({other.role, player.role}); before != asked_.end() && !before->second.gone)
      continue;
    // Players aren't told that they are blocked: the answer is the same as for players who are offline.
    const bool blocked = lobby_.Part<Friends>().Blocks(other.role, player.role);
    if (const EInvitationErr error = blocked ? EIErr_RoleNotFind : WhyNot(other, team)) {
      errors.Err.push_back({.RoleID = uid, .Err = std::uint32_t(error)});
      continue;
    }
    asked_[{other.role, player.role}] = {.end = Clock::Now() + kInvitation};
    other.Send(TSM_TEAM_INVITATION{.InvitationRoleID = player.Uid(),
                                   .StdModeID = std::uint32_t(team.mode->mode_id),
                                   .Password = team.room ? team.room->password : "",
                                   .MatchMode = MatchModeOf(team)});
  }
  if (!errors.Err.empty()) player.Send(std::move(errors));
}

void Teams::TellInviters(const Player& invited, EInvitationErr why) {
  for (auto& [people, invitation] : asked_) {
    if (people.first != invited.role || invitation.gone || invitation.end < Clock::Now()) continue;
    invitation.gone = true;
    const Player inviter = lobby_.Of(people.second);
    if (lobby_.Part<Fights>().IsFighting(inviter)) continue;
    inviter.Send(TSM_TEAM_INVITATION_ERR{.Err = {{.RoleID = invited.Uid(), .Err = std::uint32_t(why)}}});
  }
}

void Teams::Open(Player& player, std::uint32_t token) {
  Team& team = NeedCaptain(player);
  team.tokens.emplace_back(token, Clock::Now() + kToken);
  if (team.tokens.size() > kMostTokens) team.tokens.pop_front();
}

// Refuses players who wait for a battle, or are in a team with others. They can leave a team in which they are alone.
void Teams::NeedFree(const Player& player, const Team* into) {
  const Team* const own = Find(player.role);
  if (matchmaker_.UnitOf(player.role) || (own && (own->members.size() > 1 || own == into))) throw Refused(eTeam_InTeam);
}

// During the battle of a room, only spectators can come.
std::optional<Teams::Place> Teams::PlaceIn(const Team& team, std::uint32_t wanted) const {
  if (!team.room)
    return std::int64_t(team.members.size()) < team.mode->team_count ? std::optional(Place(0, 0)) : std::nullopt;
  const auto people = [&](std::uint32_t side) {
    return std::size_t(std::ranges::count(team.members, side, &Member::side));
  };
  const std::uint32_t fewer = people(CAMP_RED) < people(CAMP_BULE) ? CAMP_RED : CAMP_BULE;
  for (const std::uint32_t side : {wanted, fewer, CAMP_BULE + CAMP_RED - fewer, std::uint32_t(CAMP_WATCH)}) {
    const std::uint32_t places = PlacesOn(*team.room, side);
    if (people(side) >= places || (side != CAMP_WATCH && IsFighting(team))) continue;
    for (std::uint32_t place = 0; place < places; ++place)
      if (std::ranges::none_of(team.members, [&](const Member& one) { return one.side == side && one.place == place; }))
        return Place(side, place);
  }
  return {};
}

void Teams::Admit(Player& player, Team& team) {
  NeedFree(player, &team);
  NeedFunctions(player, *team.mode);
  const bool late = IsFighting(team);
  if (matchmaker_.Waits(team.id) || (late && !(team.room && team.room->guests))) throw Refused(eTeam_Busy);
  const auto place = PlaceIn(team);
  if (!place) throw Refused(eTeam_Full);
  NeedAdmission(player, team);
  lobby_.Part<Chat>().NeedPause(player, eRoom_TooFast);  // all members see who comes and goes
  if (Find(player.role)) Exit(player);
  team.members.push_back({.role = player.role, .side = place->first, .place = place->second});
  team.removed.erase(player.role);
  // What the members have asked each other is answered. If somebody leaves, they can be invited again.
  const auto isMember = [&team](RoleId role) { return std::ranges::count(team.members, role, &Member::role) > 0; };
  std::erase_if(asked_, [&](const auto& one) { return isMember(one.first.first) && isMember(one.first.second); });
  TellInviters(player, EIErr_RoleInTeam);
  Greet(player, team);
  SendSummary(player);
  Send(team, TSM_TEAM_ADD{.Members = Describe(team, team.members.back()), .MatchMode = MatchModeOf(team)}, player.role);
  if (!late) return;
  if (const auto call = CallOfGuest(player, team)) player.Send(*call);
}

void Teams::Greet(const Player& player, const Team& team) const {
  if (team.room)
    player.Send(RoomInfoOf(team));
  else
    player.Send(InfoOf(team));
}

void Teams::Join(Player& player, const std::string& uid, std::uint32_t token, const std::string& password) {
  Team* const team = Find(RoleOf(uid));
  // Two friends can accept each other's invitations at the same moment, and members tap their team's link in the chat.
  if (team && team == Find(player.role) && !matchmaker_.UnitOf(player.role)) return Greet(player, *team);
  NeedFree(player, team);
  // Error 300 makes the client forget its team: only players without one may get it.
  if (!team) throw Refused(Find(player.role) ? eTeam_Late : eTeam_Gone);
  const bool knows = token != 0 && std::ranges::any_of(team->tokens, [token](const auto& one) {
                       return one.first == token && one.second >= Clock::Now();
                     });
  const bool asked = IsAsked(player.role, RoleOf(uid));  // by name: the room's password may have changed since
  if (!asked && !knows) throw Refused(eTeam_Late);
  if (!asked && team->removed.contains(player.role)) throw Refused(eTeam_Removed);
  if (!asked && team->room) NeedPassword(player, *team->room, password);
  Admit(player, *team);
}

void Teams::Remove(Team& team, RoleId role) {
  StopWaiting(team);
  std::erase_if(team.members, [&](const Member& one) { return one.role == role; });
  if (team.members.empty()) {
    std::erase_if(teams_, [&](const auto& one) { return one.get() == &team; });
    return;
  }
  if (team.captain == role) {
    // The first who is online, and a spectator only if nobody fights: only the captain can start.
    const auto next = std::ranges::max_element(team.members, {}, [this](const Member& one) {
      return std::pair(lobby_.Online(one.role).has_value(), one.side != CAMP_WATCH);
    });
    SetCaptain(team, next->role);
  }
  Send(team, TSM_TEAM_DEL{.MemberID = lobby_.Of(role).Uid(), .MatchMode = MatchModeOf(team)});
}

void Teams::Expel(Player& player, const std::string& member) {
  Team& team = NeedCaptain(player);
  const RoleId role = MemberOf(team, RoleOf(member)).role;
  if (role == player.role) throw Refused(eTeam_NoMember);
  team.removed.insert(role);
  Remove(team, role);
  lobby_.Of(role).Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXPEL);
}

void Teams::Exit(Player& player) {
  Remove(Need(player), player.role);
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT);
}

// Disconnected players keep their place for a while, which begins again each time.
void Teams::Away(Player& player) {
  TellInviters(player, EIErr_RoleNotFind);
  SendSummary(player);
  Team* team = Find(player.role);
  if (!team) return;
  StopWaiting(*team);
  Member& member = MemberOf(*team, player.role);
  SetReady(*team, member, false);
  GiveUp(player.role, ++member.moves);
}
void Teams::GiveUp(RoleId role, int moves) {
  lobby_.schedule.After(kPlaceKept, [this, role, moves] {
    Team* team = Find(role);
    if (!team || MemberOf(*team, role).moves != moves) return;
    if (matchmaker_.IsBusy(lobby_.Of(role))) return GiveUp(role, moves);  // the player may still return to their battle
    Remove(*team, role);
  });
}
void Teams::Back(Player& player) {
  Team* team = Find(player.role);
  // While the connection was down, they may have been removed: their game must forget that team and its chat.
  if (!team) return player.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT);
  ++MemberOf(*team, player.role).moves;
  Greet(player, *team);
  for (const Line& line : team->lines)
    if (std::ranges::count(line.to, player.role)) SendLine(player, line);
}

// ---- readiness, captain, mode and vehicles

void Teams::StopWaiting(const Team& team) {
  if (matchmaker_.Waits(team.id)) matchmaker_.Drop(team.id);
}

void Teams::TellReadiness(const Team& team, const Member& member) {
  Tell("readiness", team, member, [this](const Team& in, const Member& of) {
    return TSM_TEAM_READY{.MemberID = lobby_.Of(of.role).Uid(),
                          .MatchMode = MatchModeOf(in),
                          .IsReady = of.ready || of.role == in.captain};
  });
}

void Teams::SetReady(Team& team, Member& member, bool ready) {
  if (member.role == team.captain || member.ready == ready) return;
  member.ready = ready;
  TellReadiness(team, member);
}

void Teams::ChangeCaptain(Player& player, const std::string& uid) {
  Team& team = NeedCaptain(player);
  const Member& next = MemberOf(team, RoleOf(uid));
  if (next.role == team.captain) return;
  StopWaiting(team);
  MemberOf(team, team.captain).ready = false;
  SetCaptain(team, next.role);
}

void Teams::SetCaptain(Team& team, RoleId role) {
  team.captain = role;
  Send(team, TSM_TEAM_CAPTAIN_CHG{.MemberID = lobby_.Of(role).Uid(), .MatchMode = MatchModeOf(team)});
  if (EMatchMode(team.mode->battle_mode) != EMatchMode::EMatchModeLegionWar) return;
  for (Member& member : team.members) SetReady(team, member, false);  // they say it again to the new one
}

void Teams::ChangeMode(Player& player, std::int64_t mode) {
  Team& team = NeedCaptain(player);
  if (team.room) throw Refused(eTeam_NoMode);
  const StdTeamMode& next = NeedMode(player, mode);
  if (matchmaker_.Waits(team.id)) throw Refused(eTeam_Busy);
  if (std::int64_t(team.members.size()) > next.team_count) throw Refused(eTeam_Full);
  // Teams for missions can only change the difficulty, and teams for the guild war must stay in it. All others choose
  // among the remaining modes.
  const auto kind = [](const StdTeamMode& mode) {
    const auto match = EMatchMode(mode.battle_mode);
    return IsMission(match) || match == EMatchMode::EMatchModeLegionWar ? mode.battle_mode : 0;
  };
  if (kind(next) != kind(*team.mode)) throw Refused(eTeam_NoMode);
  team.mode = &next;
  for (Member& member : team.members) member.ready = false;
  Send(team, TSM_TEAM_CHANGE_MODE{.StdModeID = std::uint32_t(next.mode_id)});
}

void Teams::ChangeVehicle(Player& player, std::uint32_t vehicle) {
  Team& team = Need(player);
  Member& member = MemberOf(team, player.role);
  if (vehicle != 0 && vehicle != member.vehicle) {
    if (member.ready && team.captain != player.role) throw Refused(eTeam_IsReady);
    Garage::Chosen(player, vehicle);  // refuses vehicles that the player doesn't have
  }
  if (vehicle != member.vehicle) StopWaiting(team);  // the team waits with the old vehicle
  member.vehicle = vehicle;
  Tell("vehicle", team, member, [this](const Team& in, const Member& of) {
    const stTeamMember now = Describe(in, of);
    TSM_TEAM_CHANGE_VEHICLE changed{.MemberID = now.MemberID, .MatchMode = MatchModeOf(in)};
    TeamVehicle(changed) = TeamVehicle(now);
    return changed;
  });
}

void Teams::LoseVehicle(const Player& player, std::uint32_t vehicle) {
  Team* team = Find(player.role);
  if (!team || MemberOf(*team, player.role).vehicle != vehicle) return;
  SetReady(*team, MemberOf(*team, player.role), false);
  Player self = player;
  ChangeVehicle(self, 0);
}

void Teams::Ready(Player& player) {
  Team& team = Need(player);
  Member& member = MemberOf(team, player.role);
  if (team.captain == player.role && !team.room)  // always ready; they have stopped the countdown that all see
    return TellReadiness(team, member);
  if (team.captain == player.role || member.side == CAMP_WATCH) return;
  if (!member.ready) player.Need(FunctionOf(*team.mode));  // the captain may have chosen another mode since they joined
  if (!member.vehicle && !member.ready) throw Refused(eTeam_NoOwnVehicle);
  StopWaiting(team);
  SetReady(team, member, !member.ready);
}

void Teams::Fight(Player& player) {
  Team& team = NeedCaptain(player);
  if (matchmaker_.Waits(team.id) || matchmaker_.Recall(player)) return;
  if (team.room) return FightInRoom(team);
  const FunctionType function = FunctionOf(*team.mode);
  for (const Member& member : team.members)  // since they joined, the captain or the mode may have changed
    if (const Player one = lobby_.Of(member.role); !one.MayUse(function))
      return player.Send(
          TSM_TEAM_ERROR{.Error = PROTO_ERROR::eRoom_FunctionClosed + std::uint32_t(function), .MemberID = one.Uid()});
  for (const Member& member : team.members)
    if (const Player one = lobby_.Of(member.role);
        const std::uint32_t lack = Matchmaker::LackFor(one, *team.mode, member.vehicle))
      return player.Send(TSM_TEAM_ERROR{.Error = lack, .MemberID = one.Uid()});
  std::vector<Matchmaker::Fighter> fighters;
  std::vector<std::uint32_t> vehicles;
  for (const Member& member : team.members) {
    if (!member.vehicle || (!member.ready && member.role != team.captain)) throw Refused(eTeam_NoVehicle);
    if (const Player one = lobby_.Of(member.role); matchmaker_.IsBusy(one))
      return player.Send(TSM_TEAM_ERROR{.Error = eTeam_MemberBusy, .MemberID = one.Uid()});
    fighters.push_back({member.role, member.vehicle});
    vehicles.push_back(member.vehicle);
  }
  if (!ClassLimitsOf(team.mode->mode_id, vehicles).Met()) throw Refused(eTeam_Limits);
  matchmaker_.Enter(team.id, *team.mode, std::move(fighters));
}

void Teams::SendLine(const Player& player, const Line& line) {
  TSM_CHAT_TEAM said = line.said;
  if (said.RoleID == player.Uid()) said.Number = line.number;
  player.Send(std::move(said));
}

void Teams::Say(Player& player, const std::string& text, std::uint32_t camp, std::uint32_t number) {
  constexpr std::size_t kKept = 20;
  Team& team = Need(player);
  lobby_.Part<Activities>().NeedOpen("nochat");
  if (number && std::ranges::any_of(team.lines, [&](const Line& one) {
        return one.number == number && one.said.RoleID == player.Uid();
      }))
    return;
  const std::string line = LobbyLine(text);
  if (line.empty()) return;
  lobby_.Part<Chat>().NeedPause(player);
  const std::uint32_t own = MemberOf(team, player.role).side;
  const bool all = !team.room || camp == CAMP_ALL;
  // Increases even after a restart, since games remember the ids of earlier runs, and of other chats.
  lastLine_ = std::max(lastLine_ + 1, std::uint64_t(Clock::UnixMilliseconds()));
  Line kept{.said = {.RoleID = player.Uid(),
                     .TextContent = line,
                     .MatchMode = MatchModeOf(team),
                     .unShowGroup = team.room && all ? std::uint32_t(CAMP_ALL) : own,
                     .LineID = lastLine_},
            .number = number};
  for (const Member& one : team.members)
    if (all || one.side == own) kept.to.push_back(one.role);
  for (const RoleId role : kept.to) SendLine(lobby_.Of(role), kept);
  team.lines.push_back(std::move(kept));
  if (team.lines.size() > kKept) team.lines.pop_front();
}

}  // namespace localserver
