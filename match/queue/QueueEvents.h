#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_TEAM.h"

// What screens hear of the way into a battle. They only show it: storing and connecting is done.
struct QueueEvents : RunDatas<QueueEvents> {
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_ENTER&)> OnReceiveMatchTeamMatchEnter;    // they wait, or were refused
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_CANCEL&)> OnReceiveMatchTeamMatchCancel;  // they no longer wait
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_LEAVE&)> OnReceiveMatchTeamMatchLeave;    // time to close the screen
  Callback<void(const PROTO_TEAM::TSM_TEAM_FIGHT_START&)> OnReceiveMatchTeamFightStart;    // a battle has been found
  VoidFunctionCallback OnReceiveMatchTeamFightEnd;
};
