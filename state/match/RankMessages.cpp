/*
 * Sends the requests for leaderboards and routes the server's answers to the objects that use
 * them. A screen asks for a range of places through a DepotStageEvent function; the answer comes
 * back later through the table that RankMessages returns, where a command type and a message
 * number select the handler. Ranges of places end in RankBoards, while weekly, PvE and tower
 * results go straight to the callbacks of Rankings.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/RankBoard.h"
#include "state/match/Rankings.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

using namespace PROTO_RANK;
using PROTO_CMD_TYPE::CMD_TYPE_RANK;

void DepotStageEvent::SendToServerGetRankInfo(std::uint32_t rank, std::uint32_t from, std::uint32_t to,
                                              std::uint32_t course) {
  TCM_RANK_REQUEST request{.rank_id = rank, .from_idx = from, .to_idx = to};
  // The lists of the leaderboards' screen, and that of the camps, have a key: the course, or the board itself.
  const auto* row = GetMetaData<StdRank>(rank);
  // The course goes before the board: course 3 on board 7 sends {3}, and CampWar without a course
  // sends its own id. A board that the table lacks has a null row, hence the test before
  // rank_reorder is read.
  if (course || rank == BoardId::CampWar || (row && row->rank_reorder)) request.param_list = {course ? course : rank};
  NetSubsystem::Send(std::move(request));
}
void DepotStageEvent::SendToServerGetWeekRank() { NetSubsystem::Send(CMD_TYPE_RANK, CM_WEEK_REQUEST); }
void DepotStageEvent::SendToServerGetPveRank(std::uint32_t difficulty, std::uint32_t matchMode) {
  NetSubsystem::Send(TCM_PVE_REQUEST{.difficult = difficulty, .match_mode = matchMode});
}
void DepotStageEvent::SendToServerGetClimbTowerRankInfo(std::uint32_t level, std::uint32_t from, std::uint32_t to) {
  NetSubsystem::Send(TCM_CLIMB_TOWER{.level_id = level, .from_idx = from, .to_idx = to});
}

std::span<const StageMessage> RankMessages() {
  // Static, because the returned span points into this table after the call has ended.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_RANK, SM_RANK_RESULT,
       [](const TSM_RANK_RESULT& result) {
         // Those of the two events needn't know it.
         if (result.rank_id != BoardId::Melee && result.rank_id != BoardId::Pageant)
           SeasonDataManager::Ins().SplitLadder(result.rank_switch);
         // This comes after SplitLadder, so whatever Take sets off already finds the right
         // IsSingleOrTeam.
         RankBoards::Ins().Take(result);
       }},
      {PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, PROTO_ARMY_FRAME::SM_RANK_RESULT,
       [](const PROTO_ARMY_FRAME::TSM_RANK_RESULT& guilds) {
         // The list is copied here, so the message is still whole for the boards.
         LegionBasicInfoDataManager::Ins().ReceiveLegionList({.List = guilds.List});
         RankBoards::Ins().Take(guilds);
       }},
      {CMD_TYPE_RANK, SM_WEEK_RESULT, [](const TSM_WEEK_RESULT& week) { Rankings::Ins().OnReceiveWeekResult(week); }},
      {CMD_TYPE_RANK, SM_PVE_RESULT, [](const TSM_PVE_RESULT& pve) { Rankings::Ins().OnReceivePveResult(pve); }},
      {CMD_TYPE_RANK, SM_RANK_CLIMB_TOWER,
       [](const TSM_RANK_CLIMB_TOWER& tower) { Rankings::Ins().OnReceiveClimbTowerRankResult(tower); }},
      {CMD_TYPE_RANK, SM_RANK_ERROR, [](const TSM_ERROR& error) { Services::Ins().ShowRefusal(error.error); }},
  };
  return kMessages;
}
