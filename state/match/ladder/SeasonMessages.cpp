/*
 * Stores the server's news of the ranked season in SeasonDataManager and tells its listeners. Two
 * messages replace a whole record, while the claim of one grade is merged into the list that is
 * already there. These handlers call changed themselves; ReceiveRankSwitch leaves that to
 * SplitLadder, which calls it only if the value differs.
 */
#include "base/MergeBy.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RANK.h"
#include "state/match/ladder/SeasonDataManager.h"

using namespace PROTO_SEASON;

namespace {

void ReceiveSeasonInfo(const TSM_SEASON_INFO& message) {
  SeasonDataManager::Ins().SeasionInfo = message;
  SeasonDataManager::Ins().changed();
}
void ReceiveSeasonGradeAward(const TSM_SEASON_GRADE_AWARD& message) {
  SeasonDataManager::Ins().SeasonGradeAward = message;
  SeasonDataManager::Ins().changed();
}
void ReceiveSeasonGradeAwardChg(const TSM_SEASON_GRADE_AWARD_CHG& message) {
  SeasonDataManager& season = SeasonDataManager::Ins();
  // Single chooses the list, non-zero for single players. Without a record there is no list to
  // merge into, so the claim isn't stored.
  if (auto& all = season.SeasonGradeAward)  // it may list only the claimed ones
    MergeBy(message.Single ? all->Award : all->AwardTeam, TGradeAward{.Grade = message.Grade, .Getted = true},
            &TGradeAward::Grade);
  season.changed();
}
void ReceiveRankSwitch(const PROTO_RANK::TSM_RANK_SWITCH& message) {
  SeasonDataManager::Ins().SplitLadder(message.rank_switch);
}

}  // namespace

std::span<const StageMessage> SeasonMessages() {
  using namespace PROTO_CMD_TYPE;
  // Static, since the returned span refers to it after the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SEASON, SM_SEASON_INFO, HandledBy<ReceiveSeasonInfo>},
      {CMD_TYPE_SEASON, SM_SEASON_GRADE_AWARD, HandledBy<ReceiveSeasonGradeAward>},
      {CMD_TYPE_SEASON, SM_SEASON_GRADE_AWARD_CHG, HandledBy<ReceiveSeasonGradeAwardChg>},
      {CMD_TYPE_SEASON, SM_SEASON_ERROR,
       [](const TSM_SEASON_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_RANK, PROTO_RANK::SM_RANK_SWITCH, HandledBy<ReceiveRankSwitch>},
  };
  return kMessages;
}
