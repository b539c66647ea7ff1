/*
 * Enters a custom room through its inviter if the door names one, otherwise by its number.
 */
#include "state/match/custom_room/CustomRoomRequests.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_TEAM.h"
#include "state/match/MatchRequests.h"
#include "tables/enums.h"

void EnterRoom(const RoomDoor& door, const std::string& password) {
  // A try with a password clears the door, so an older one can't linger.
  TriedDoor::Ins().door = password.empty() ? std::optional(door) : std::nullopt;
  if (!door.invitRoleid.empty())
    return DepotStageEvent::SendToServerJoinTeam(door.invitRoleid, door.token, int(EMatchMode::EMatchModeCustom),
                                                 password);
  NetSubsystem::Send(PROTO_TEAM::TCM_TEAM_CUSTOM_JOIN{.TeamID = door.RoomID, .Password = password});
}
