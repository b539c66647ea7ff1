#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_RANK.h"

#include <cstdint>
#include <vector>

// All leaderboards. Screens listen to changes and request the places that they show.
struct Rankings : RunDatas<Rankings> {
  // Most kills and most damage in one battle.
  TFunctionCallback<const PROTO_RANK::TSM_WEEK_RESULT&> OnReceiveWeekResult;
  TFunctionCallback<const PROTO_RANK::TSM_PVE_RESULT&> OnReceivePveResult;
  TFunctionCallback<const PROTO_RANK::TSM_RANK_CLIMB_TOWER&> OnReceiveClimbTowerRankResult;
};

namespace DepotStageEvent {

// A row of StdRank; both places included. Only races have courses.
void SendToServerGetRankInfo(std::uint32_t rank, std::uint32_t from, std::uint32_t to, std::uint32_t course = 0);
void SendToServerGetWeekRank();
void SendToServerGetPveRank(std::uint32_t difficulty, std::uint32_t matchMode);
void SendToServerGetClimbTowerRankInfo(std::uint32_t level, std::uint32_t from, std::uint32_t to);  // both included

}  // namespace DepotStageEvent
