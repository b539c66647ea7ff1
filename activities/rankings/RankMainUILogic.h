#pragma once

#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/rankings/RankList.h"
#include "widgets/rankings/SeasonLadderAwardUILogic.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class PlayerOperateBox;

// The rewards of the shown leaderboard, in a window over it.
class SeasonRewardPanel : public ScreenOf<RankRewardUILogic> {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
};

// All leaderboards: tabs on the left, and sub-tabs above the list for boards with several lists, such as the courses of
// races. It can be opened with the id of a board (StdRank).
class RankMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  bool EnableGameCamera() const override { return false; }

private:
  struct Board {
    std::uint32_t id = 0, course = 0;
    std::string name;  // localised
  };
  struct Tab {
    std::string name;
    std::vector<Board> boards;
  };
  class TabCell;
  static std::vector<Tab> MakeTabs();

  void OnClickTabButton(int tab);
  void OnClickFilterItem(std::shared_ptr<CommonTabData> filter);
  void LoadRankUI(const Board& board);
  void ShowBoard(const Board& board);
  void OpenPopUpBox(const RankRow& row);
  const Board& Shown() const { return mTabs[std::size_t(mCurTab)].boards[std::size_t(mCurBoard)]; }
  bool IsLadder() const { return RankBoards::IsOfLadder(Shown().id); }

  std::vector<Tab> mTabs;
  int mCurTab = 0, mCurBoard = 0;
  CellList<TabCell> mTabItems;
  CommonTabUILogic mFilters;
  Ref<RankListUILogic> mRanking;
  Ref<SeasonRewardPanel> mRewards;
  Ref<SeasonLadderAwardUILogic> mGrades;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
