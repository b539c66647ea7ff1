#pragma once

#include "core/state/LoginDatas.h"
#include "state/match/team/TeamRecord.h"

#include <cstdint>
#include <span>
#include <string_view>

// The kinds of teams that there are, with their records, and the screens that draw these. A player is in one team at
// most.
struct TeamRoomKind {
  TeamRecord& (*team)();
  void (*open)();  // its screen
};

std::span<const TeamRoomKind> TeamRooms();
const TeamRoomKind& TeamRoomOf(std::int64_t matchMode);  // an EMatchMode
const TeamRoomKind* OwnTeamRoom();                       // null: the player is in no team
bool HasTeammates();                                     // they are in a team with others

void DestoryMatchTeam();  // the player isn't in a team any more, for any reason
// Before they get the record of this team: some servers don't say that they have left another one.
void LeaveOtherTeam(std::string_view id);

void ReturnToTeam();  // opens its room, if there is one

// The team in which the player was when the connection was lost. If they aren't in it any more, they are told so.
struct TeamBefore : LoginDatas<TeamBefore> {
  bool hadOthers = false;  // members besides the player
};

// What the player has chosen on a mode's page to fight in, with a team that they found from there.
struct VehicleForTeam : LoginDatas<VehicleForTeam> {
  std::uint32_t mode = 0, vehicle = 0;  // StdTeamMode, StdVehicle
};

// The player has joined such a team, or is back in it; its record is up to date.
void EnterTeam(const TeamRoomKind& room);
