#pragma once

#include "state/activities/pageant/PageantManager.h"
#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/rankings/RankList.h"
#include "widgets/tasks/TaskSubUI.h"

#include <array>
#include <memory>
#include <optional>

// The rewards of all progress steps, or of all ranks, with the points that they require.
class PageantAwardPreUI : public ScreenOf<CommonRankRewardUILogic> {
public:
  void Choose(bool places) { mPlaces = places; }  // before it is shown
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;

protected:
  void InitData() override;
  bool mPlaces = false;
};

// The contest: the common progress, the leaderboard, and how to get points.
class PageantMainUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  bool EnableGameCamera() const override { return false; }
  bool IsOutdated() const override { return PageantManager::Ins().IsOver(); }

private:
  class PageantRankItem;
  class AddScoreItem;
  void ShowProgress();
  void ShowTab();
  void ShowSeats();
  void ShowPoints();
  void ShowOwn();
  void ChooseTab(bool places);
  void OnBoard(std::uint32_t board);
  void AskForMore();
  void UseItem(std::uint32_t item);
  void UseWhenSeen(std::uint32_t item);

  bool mCurrentStateIsRank = true;
  double mRefreshTime = 0;               // time of the last request for more ranks
  int mSeconds = 0;                      // seconds since the ranks were requested
  std::optional<std::uint32_t> mPoints;  // the points as displayed
  CellList<PageantRankItem> mRankList;
  Ref<engine::ScrollView> mRankView;
  TaskSubUI mScoreItemList;
  CellList<PublicRewardItem> mProAwardItemList, mMyAwardItemList;
  std::array<std::shared_ptr<AddScoreItem>, 3> mAddScore;
  AnswerWait& mAnswer = mScoreItemList.wait;  // one for all requests, since most have the same answer
  Ref<PageantAwardPreUI> mAwards;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
