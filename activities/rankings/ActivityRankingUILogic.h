/*
 * Declares the contest's screen and the prize panel inside it. The screen joins the panel, a
 * ranking list, a countdown and a box for a tapped player, and takes the contest itself from
 * ActivityRankingManager.
 */
#pragma once

#include "state/activities/rankings/ActivityRankingManager.h"
#include "ui/Screen.h"
#include "widgets/offers/Countdown.h"
#include "widgets/people/PlayerOperateBox.h"
#include "widgets/rankings/RankList.h"

// The rewards of the week's contest.
class ContestRewardUILogic : public Named<CommonRankRewardUILogic> {
protected:
  void InitData() override;
};

// The week's contest: its subject, rewards and leaderboard.
class ActivityRankingUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  // Also true before the contest begins, since IsActivityEnter checks both ends of its time.
  bool IsOutdated() const override { return !ActivityRankingManager::Ins().IsActivityEnter(); }

protected:
  void EverySecond() override;

private:
  void ShowPlaces();
  void OnContest();
  void OnOver();
  void OnBoard(std::uint32_t board);
  void OpenPopUpBox(const RankRow& row);
  // Set together by ShowPlaces. A board of 0 means that none is held.
  std::uint32_t mBegin = 0, mBoard = 0;  // of the contest whose places are shown
  std::shared_ptr<Countdown> mLeft;
  Ref<RankListUILogic> mRanking;
  Ref<ContestRewardUILogic> mRewards;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
