/*
 * Fills the screen of the weekly contest from the contest record, the rank boards and the prize
 * rows. ShowUI listens to both change signals, then ShowPlaces switches the board to contest
 * requests; HideUI gives it back to ordinary ones. mBoard and mBegin remember which contest the
 * list was opened for, so another contest reopens the list while other changes only refresh the
 * texts. The server clock decides whether the texts speak of a running or a finished contest, and
 * when the screen closes.
 */
#include "activities/rankings/ActivityRankingUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/activities/RankPrize.h"
#include "state/social/share/ShareRequests.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>
#include <utility>

void ContestRewardUILogic::InitData() {
  mRewardDatas.clear();
  // cmp_equal compares the ids by value even if one is signed, so a negative id in the table can't
  // match a large unsigned one.
  for (const StdRankRewardActivity& row : GetMetaDataMap<StdRankRewardActivity>())
    if (std::cmp_equal(row.activityID, ActivityRankingManager::Ins().contest.activity_id))
      mRewardDatas.push_back(RankBand(int(row.ID), row.rank_max, row.rank_min, RankPrize::In(row)));
  std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
}

void ActivityRankingUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ActDescTimeLabel", mLeft);
  mLeft->OnEnd = {this, &ActivityRankingUILogic::OnOver};
  mRanking = AddSubUI<RankListUILogic>("Ranking");
  if (const auto* points = GetMetaData<StdOther>(OtherRow::ContestValueTitle))
    mRanking->valueTitle = L(points->type_string);
  mRanking->OnTap = {this, &ActivityRankingUILogic::OpenPopUpBox};
  mRewards = AddSubUI<ContestRewardUILogic>("Rewards");
  need("OperateBox", mOperateBox);
}

void ActivityRankingUILogic::ShowUI(const Param& param) {
  Listen(ActivityRankingManager::Ins().changed, &ActivityRankingUILogic::OnContest);
  Listen(RankBoards::Ins().changed, &ActivityRankingUILogic::OnBoard);
  Screen::ShowUI(param);
  mRewards->ShowUI({});
  mRanking->ShowUI({});
  ShowPlaces();
}

// Its list may be one that the leaderboards also show, with all battles: only this screen asks for the contest's.
void ActivityRankingUILogic::ShowPlaces() {
  const auto& contest = ActivityRankingManager::Ins().contest;
  RankBoards& boards = RankBoards::Ins();
  // If the contest has moved to another board, the old one must stop sending contest requests.
  if (mBoard != contest.rank_id) boards.AskAsUsual(mBoard);
  mBoard = contest.rank_id;
  mBegin = contest.begin_time;
  if (!mBoard) return;
  // Board and begin are captured by value, so later requests still name this contest after the
  // members have changed.
  boards.AskBy(mBoard, [board = mBoard, begin = mBegin](std::uint32_t from, std::uint32_t to) {
    NetSubsystem::Send(
        PROTO_RANK::TCM_RANK_ACTIVITY{.rank_id = board, .from_idx = from, .to_idx = to, .param_list = {begin}});
  });
  mRanking->Choose(mBoard);
}

void ActivityRankingUILogic::HideUI() {
  mOperateBox->Close();
  // Setting mBoard to 0 in the same step keeps a later ShowPlaces from releasing this board a
  // second time.
  RankBoards::Ins().AskAsUsual(std::exchange(mBoard, 0));
  mRanking->HideUI();
  mRewards->HideUI();
  Screen::HideUI();
}

// An operator can begin another contest while the player reads about this one.
void ActivityRankingUILogic::OnContest() {
  ReloadDatas();
  const auto& contest = ActivityRankingManager::Ins().contest;
  // Both values count, because a new contest can reuse the board: after board 7 from time 1000,
  // board 7 from time 2000 differs only in its begin.
  if (std::pair(mBoard, mBegin) != std::pair(contest.rank_id, contest.begin_time)) ShowPlaces();
}

// Others may have fought since the list arrived. It must end with the places that get the prizes.
void ActivityRankingUILogic::OnOver() {
  ReloadDatas();
  if (!IsOutdated()) RankBoards::Ins().ShowAnew(ActivityRankingManager::Ins().contest.rank_id);
}

// After the days for the winners the server doesn't answer for this contest any more.
void ActivityRankingUILogic::EverySecond() {
  const std::uint32_t shown = ActivityRankingManager::Ins().contest.show_end_time;  // 0: there was no contest
  // The moment of show_end_time itself is already too late, just as in IsActivityEnter.
  if (shown && GlobalDatas::Datas().CurServerTime() >= shown) CloseEnded(this);
}

void ActivityRankingUILogic::ReloadDatas() {
  const auto& contest = ActivityRankingManager::Ins().contest;
  UpdateLabel("ActDescTitleLabel", L(contest.activity_name));
  // A contest is over at end_time exactly; OnBoard draws the same line for the gap to the next
  // prize.
  const bool over = GlobalDatas::Datas().CurServerTime() >= contest.end_time;
  UpdateLabel("ActDescLabel", L(over ? "ID_ActTimeDesc3" : contest.description));
  UpdateActive("DescLabel3", !over);
  UpdateLabel("NobodyLabel", L(over ? "ID_Contest_Nobody" : "ID_Rank_Nobody"));
  mLeft->Until(over ? 0 : contest.end_time, "ID_ActTimeDesc2");
  OnBoard(contest.rank_id);
}

void ActivityRankingUILogic::OnBoard(std::uint32_t board) {
  const ActivityRankingManager& contests = ActivityRankingManager::Ins();
  // The signal comes for whichever board has changed, and only the contest's matters here.
  if (board != contests.contest.rank_id) return;
  const std::uint32_t own = RankBoards::Ins().Of(board).ownScore;
  // The comparison also protects the unsigned subtraction below from wrapping. With 1200 points
  // needed and 950 owned the label says 250; a lastValue of 0 never passes.
  const bool better = own < contests.lastValue && GlobalDatas::Datas().CurServerTime() < contests.contest.end_time;
  UpdateLabel("DescLabel2", better ? Format(L("ID_StdRankRewardActivity_gap"), contests.lastValue - own) : "");
}

void ActivityRankingUILogic::OpenPopUpBox(const RankRow& row) {
  mOperateBox->Open(row.Person(), "", row.GetItemObj(),
                    {{"ID_RankViewOtherVehicle", &DepotStageEvent::SendToServerRankShareVehicle}});
}
