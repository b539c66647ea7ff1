/*
 * Turns requests of single players into calls of the matchmaker: a player who is in no team and no
 * unit enters as a unit of one, named by the player's Uid. Cancelling and leaving the lobby both
 * look up the unit by role, so they also reach units that were entered elsewhere.
 */
#include "localserver/match/Teams.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_match.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_TEAM;
using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;

// Players enter the queue alone, or leave it.
void QueueFeature(Lobby& lobby) {
  Matchmaker& matchmaker = lobby.Part<Matchmaker>();
  lobby.On([&lobby, &matchmaker](Player& player, const TCM_TEAM_CREATE_ALONE& request) {
    if (matchmaker.Recall(player) || matchmaker.UnitOf(player.role)) return;
    try {
      if (lobby.Part<Teams>().Of(player.role)) throw Refused(eTeam_InTeam);
      const auto* mode = GetMetaData<StdTeamMode>(request.StdModeID);
      if (!mode) throw Refused(eTeam_NoMode);
      matchmaker.Enter(player.Uid(), *mode, {{player.role, request.VehicleID}});
    } catch (const Refused& refused) {  // the wait screen shows errors of this record, and no other refusals
      player.Send(TSM_TEAM_MATCH_ENTER{.Error = refused.code, .MatchUnitID = "", .TeamModeID = request.StdModeID});
    }
  });
  lobby.On(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_CANCEL, [&lobby, &matchmaker](Player& player) {
    if (const auto unit = matchmaker.UnitOf(player.role)) return matchmaker.Cancel(*unit);
    // A cancel without a unit is still answered as a success, except during a fight, where the
    // player gets no leave message.
    if (!lobby.Part<Fights>().IsFighting(player)) player.Send(TSM_TEAM_MATCH_LEAVE{.Error = 0});
  });
  lobby.OnLeave([&matchmaker](Player& player) {
    if (const auto unit = matchmaker.UnitOf(player.role)) matchmaker.Drop(*unit);
  });
}
