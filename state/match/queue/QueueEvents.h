#pragma once

#include "core/state/RunDatas.h"
#include "protocol/PROTO_TEAM.h"

#include <optional>

// Matchmaking events for screens. They only show it: data and connection are handled already.
struct QueueEvents : RunDatas<QueueEvents> {
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_ENTER&)> OnReceiveMatchTeamMatchEnter;    // they wait, or were refused
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_CANCEL&)> OnReceiveMatchTeamMatchCancel;  // they no longer wait
  Callback<void(const PROTO_TEAM::TSM_TEAM_MATCH_LEAVE&)> OnReceiveMatchTeamMatchLeave;    // time to close the screen
  Callback<void(const PROTO_TEAM::TSM_TEAM_FIGHT_START&)> OnReceiveMatchTeamFightStart;    // a battle has been found
  VoidFunctionCallback OnReceiveMatchTeamFightEnd;
  // The player has begun to wait while their hall was still loading.
  std::optional<PROTO_TEAM::TSM_TEAM_MATCH_ENTER> missed;
};
