#pragma once

#include "match/team/TeamRecord.h"

#include <cstdint>
#include <span>

// The kinds of teams that there are, with their records, and the screens that draw these. A player is in one team at
// most.
struct TeamRoomKind {
  TeamRecord& (*team)();
  void (*open)();  // its screen
};

std::span<const TeamRoomKind> TeamRooms();
const TeamRoomKind& TeamRoomOf(std::int64_t matchMode);  // an EMatchMode
const TeamRoomKind* OwnTeamRoom();                       // null: the player is in no team

// They have come into such a team, or are back in it, as its record tells already.
void EnterTeam(const TeamRoomKind& room);
