#pragma once

#include "state/match/RankBoard.h"
#include "tables/helpers.h"
#include "ui/LooseCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/rankings/RankColumns.h"
#include "widgets/rewards/CommonRankRewardUILogic.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct OtherRoleInfo;

// The place of a player or guild in a leaderboard. Layouts contain any of its widgets
// (data/ui/match/MeleeRankDetail.ui, data/ui/social/LegionWarRankingListFrame.ui), or one `Columns` row, which shows
// the columns of StdRank (data/ui/activities/RankFrame.ui).
class RankRow : public LooseCell<RankBoard::Entry> {
public:
  using LooseCell<RankBoard::Entry>::LooseCell;
  void LoadUI() override;
  void ReloadDatas(RankBoard::Entry entry) override;

  std::uint32_t board = 0;                                           // that it belongs to
  std::vector<RankColumn> columns;                                   // of its `Columns`
  std::string title;                                                 // of the number that decides the place
  std::vector<ItemCount> (*prizeOf)(std::uint32_t place) = nullptr;  // for layouts with a `Prize`
  Callback<void(const RankRow& row)> OnTap;                          // on another player, or another player's guild
  const std::string& Person() const;  // the player, or the guild's leader; empty while that isn't known

private:
  void OnChanged(const std::string& who);
  void ShowPlayer(const OtherRoleInfo& who);
  void ShowGuild();
  void ShowColumns(const OtherRoleInfo& who, const PROTO_ARMY_FRAME::TArmyInfo* guild = nullptr);
  std::string mLeader;  // of the guild
  CellList<RankColumnCell> mColumns;
  CellList<PublicRewardItem> mPrize;
};

// The list of a leaderboard, with the player's own place below it, and the first three in cards of their own when its
// layout has these. It asks for more places when the player has pulled it to its end. A list without a board of its own
// waits for `Choose` whenever it is shown.
class RankListUILogic : public Screen {
public:
  explicit RankListUILogic(std::uint32_t board = 0, std::uint32_t page = RankBoards::kPage)
      : mOwnBoard(board), mPage(page) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void OnUpdate(float seconds) override;
  void EverySecond() override;

  void Choose(std::uint32_t board, std::uint32_t course = 0);  // shows another one
  Callback<void(const RankRow& row)> OnTap;
  std::string valueTitle;        // localised heading of what the board ranks by; empty: that of its column
  bool beginsWithPlace = false;  // the first column shows the place, and the table only says its heading

protected:
  std::vector<ItemCount> (*mPrizeOf)(std::uint32_t place) = nullptr;  // what its rows show as their `Prize`

private:
  void OnBoard(std::uint32_t board);
  void OnPromoted();
  void OnGuild();
  void Prepare(RankRow& row);
  void MakeColumns();
  void ShowRow(RankRow& row, const RankBoard::Entry& entry) const;
  void AskForMore();  // if the player sees the list's end

  const std::uint32_t mOwnBoard, mPage;
  std::uint32_t mBoard = mOwnBoard, mCourse = 0;
  std::vector<RankColumn> mColumns, mFacts;  // of rows and cards
  CellList<RankColumnCell> mHead;
  Ref<engine::Widget> mHeadArea;
  float mMadeFor = 0;  // units; the width that the columns share
  CellList<RankRow> mItemList;
  std::array<std::shared_ptr<RankRow>, 3> mTopThree;  // none in some layouts
  std::shared_ptr<RankRow> mSelf;
  Ref<engine::ScrollView> mScrollView;
  double mRefreshTime = 0;  // of the last question for more
  int mToday = 0;           // for which the places were requested
  bool mFromStart = true;   // another board was chosen. Otherwise the list stays where it is
};

// One prize of a leaderboard: for the places from `best` to `last`.
CommonRankData RankBand(int id, std::int64_t best, std::int64_t last, const std::vector<ItemCount>& prize);

// The final rewards of a leaderboard.
class RankRewardUILogic : public Named<CommonRankRewardUILogic> {
public:
  explicit RankRewardUILogic(std::uint32_t board = 0) : mBoard(board) {}
  void Choose(std::uint32_t board) { mBoard = board; }  // before it is shown

protected:
  void InitData() override;
  std::uint32_t mBoard;
};
