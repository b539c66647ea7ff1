#include "localserver/match/Teams.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace localserver;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// Requests about teams.
void TeamFeature(Lobby& lobby) {
  constexpr std::int64_t kFirstMode = 101;
  Teams& teams = lobby.Part<Teams>();
  const auto on = [&](CLT_CMD command, void (Teams::*work)(Player&)) {
    lobby.On(CMD_TYPE_SOCIAL_TEAM, command, [&teams, work](Player& player) { (teams.*work)(player); });
  };
  on(CM_TEAM_EXIT, &Teams::Exit);
  on(CM_TEAM_READY, &Teams::Ready);
  on(CM_TEAM_MATCH_ENTER, &Teams::Fight);
  lobby.On(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_CREATE, [&teams](Player& player) { teams.Create(player, kFirstMode); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CREATE_2& wish) { teams.Create(player, wish.StdModeID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_INVITATION& wish) {
    teams.Invite(player, {wish.TargetRoles.begin(), wish.TargetRoles.end()});
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_INVITATION_TOKEN& wish) { teams.Open(player, wish.Token); });
  lobby.On([&teams](Player& player, const TCM_TEAM_JOIN& wish) {
    teams.Join(player, wish.InvitationRoleID, wish.Token, wish.Password);
  });
  lobby.On([&teams](Player& player, const TCM_TEAM_EXPEL& wish) { teams.Expel(player, wish.MemberID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CAPTAIN_CHG& wish) { teams.ChangeCaptain(player, wish.MemberID); });
  lobby.On([&teams](Player& player, const TCM_TEAM_CHANGE_MODE& wish) { teams.ChangeMode(player, wish.StdModeID); });
  lobby.On([&teams](Player& player, const TCM_CHAT_TEAM& line) {
    teams.Say(player, line.TextContent, line.unShowGroup, line.Number);
  });
  lobby.On(
      [&teams](Player& player, const TCM_TEAM_CHANGE_VEHICLE& wish) { teams.ChangeVehicle(player, wish.VehicleID); });
}
