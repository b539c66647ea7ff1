/*
 * Connects the messages about teams to `Teams`, which checks them and holds the state; the
 * handlers here only unpack the fields. Commands without further data are registered by their
 * number, the others by the type of their message. It also follows the battles, so that a team
 * gets a new summary of a member whose battle begins or is over.
 */
#include "localserver/battle/Fights.h"
#include "localserver/match/Teams.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/SaidText.h"

using namespace localserver;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// Requests about teams.
void TeamFeature(Lobby& lobby) {
  constexpr std::int64_t kFirstMode = 101;
  Teams& teams = lobby.Part<Teams>();
  // The handlers must work after this function has returned, so they copy `work` and refer to the
  // lobby's `Teams`, not to local variables.
  const auto on = [&](CLT_CMD command, void (Teams::*work)(Player&)) {
    lobby.On(CMD_TYPE_SOCIAL_TEAM, command, [&teams, work](Player& player) { (teams.*work)(player); });
  };
  on(CM_TEAM_EXIT, &Teams::Exit);
  on(CM_TEAM_READY, &Teams::Ready);
  on(CM_TEAM_MATCH_ENTER, &Teams::Fight);
  // This command names no mode, so the team starts with a fixed one, which `Create` checks like a
  // chosen one.
  lobby.On(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE, [&teams](Player& player) { teams.Create(player, kFirstMode); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CREATE_2& request) { teams.Create(player, request.StdModeID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_INVITATION& request) {
    teams.Invite(player, {request.TargetRoles.begin(), request.TargetRoles.end()});
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_INVITATION_TOKEN& request) { teams.Open(player, request.Token); });
  lobby.On([&teams](Player& player, const TCM_TEAM_JOIN& request) {
    teams.Join(player, request.InvitationRoleID, request.Token, request.Password);
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_EXPEL& request) { teams.Expel(player, request.MemberID); });
  lobby.On(
      [&teams](Player& player, const TCM_TEAM_CAPTAIN_CHG& request) { teams.ChangeCaptain(player, request.MemberID); });
  lobby.On(
      [&teams](Player& player, const TCM_TEAM_CHANGE_MODE& request) { teams.ChangeMode(player, request.StdModeID); });
  lobby.On([&teams](Player& player, const TCM_CHAT_TEAM& line) {
    teams.Say(player, SaidText(line), line.unShowGroup, line.Number);
  });
  // Vehicle 0 takes back the choice.
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_VEHICLE& request) {
    teams.ChangeVehicle(player, request.VehicleID);
  });

  // Those who are back in the room see who is still fighting.
  const auto sendToTeam = [&lobby, &teams](const std::string& uid) { teams.SendSummary(lobby.Of(RoleOf(uid))); };
  // Does nothing for players without a team, since `SendSummary` looks for it first.
  lobby.Part<Fights>().OnBegun(sendToTeam);
  lobby.Part<Fights>().OnReleased([sendToTeam](const std::string& role, const std::string&) { sendToTeam(role); });
}
