/*
 * Passes the server's contest messages on: the contest itself and the points for the next prize go
 * to ActivityRankingManager, the leaderboard to RankBoards.
 */
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/rankings/ActivityRankingManager.h"
#include "state/match/RankBoard.h"

using namespace PROTO_RANK;

namespace {

void TakeContest(const PROTO_ACTIVITY::TSM_ACTIVITY_RANK_NEW& message) {
  // Without an entry, the previous contest stays and nobody is notified; this also guards the
  // access to rank_info[0]. Further entries are ignored.
  if (message.rank_info.empty()) return;
  ActivityRankingManager& contests = ActivityRankingManager::Ins();
  contests.contest = message.rank_info[0];
  contests.changed();
}

void TakePlaces(const TSM_RANK_ACTIVITY& message) {
  ActivityRankingManager::Ins().lastValue = message.last_value;
  RankBoards::Ins().Take(message.rank_id, message.rank_idx, message.rank_value, RankBoard::Read(message.player_list));
}

}  // namespace

std::span<const StageMessage> ContestMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY, PROTO_ACTIVITY::SM_ACTIVITY_RANK_NEW, HandledBy<TakeContest>},
      {PROTO_CMD_TYPE::CMD_TYPE_RANK, SM_RANK_ACTIVITY, HandledBy<TakePlaces>},
  };
  return kMessages;
}
