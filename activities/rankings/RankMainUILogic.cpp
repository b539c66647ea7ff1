/*
 * Runs the leaderboard screen, whose tabs are built from StdRank and hold one or more boards each.
 * mCurTab and mCurBoard select the board that Shown() returns; it indexes without a check, so
 * there must be tabs and both numbers must fit. A click on a tab goes through LoadRankUI, which
 * also fills the filters, and a click on a filter goes straight to ShowBoard. Both paths refresh
 * the buttons in ReloadDatas before the list gets its board. EverySecond keeps the text about the
 * remaining time current.
 */
#include "activities/rankings/RankMainUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "resources/looks/Players.h"
#include "state/activities/career/CareerManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/share/ShareRequests.h"
#include "tables/enums.h"
#include "tables/row_names.h"
#include "tables/rows_battle.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/people/PlayerOperateBox.h"

#include <algorithm>
#include <ranges>

class ShopMainUILogic;

namespace {

// A row of another type, such as 2, matches no branch of MakeTabs and gets no tab.
enum RankType : std::int32_t { OwnTab, AmongOthers, Courses = 3 };  // StdRank::rank_type

}  // namespace

void SeasonRewardPanel::LoadResource() {
  RankRewardUILogic::LoadResource();
  ClosesWith("CloseButton");
}

class RankMainUILogic::TabCell : public ChoiceCell<int> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Tab& tab, int index, bool chosen, bool red) {
    // The index is the value that a click passes on to OnClickTabButton.
    mTData = index;
    // front() needs a tab with at least one board, which MakeTabs guarantees.
    RootObj->name = Format("RankTab{0}", tab.boards.front().id);
    UpdateLabel("TabLabel", tab.name);
    ShowChosen(chosen);
    UpdateActive("RedPoint", red);
  }
};

// Tabs of single rows come first, in the order of rank_reorder, and the two collective tabs
// follow. Rows whose rank_reorder is 0 are left out.
std::vector<RankMainUILogic::Tab> RankMainUILogic::MakeTabs() {
  const bool split = SeasonDataManager::Ins().IsSingleOrTeam;
  std::vector<const StdRank*> rows;
  for (const StdRank& row : GetMetaDataMap<StdRank>())
    if (row.rank_reorder) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdRank::rank_reorder);

  std::vector<Tab> tabs;
  Tab others{.name = L("ID_Rank_MoreRank")}, races{.name = L("ID_Rank_Name13")};
  for (const StdRank* row : rows) {
    const auto id = std::uint32_t(row->id);
    // Just one form of the ladder gets a tab: with separate single and team ladders the common one
    // is skipped, otherwise the single one is.
    if (row->rank_type == OwnTab && id == (split ? BoardId::Ladder : BoardId::SingleLadder)) continue;
    if (id == BoardId::TeamLadder) continue;  // shares the tab of the single ladder
    if (row->rank_type == AmongOthers)
      others.boards.push_back({id, 0, L(row->rank_name)});
    else if (row->rank_type == Courses)
      for (const std::int32_t map : ReadIds(row->racemap)) {
        // For the race board a racemap with maps 11 and 12 gives two entries, with courses 11 and
        // 12. A map without a row here adds none to it.
        const auto* course = GetMetaData<StdLogicMapMatchRace>(map);
        if (id != BoardId::Races)
          races.boards.push_back({id, 0, L(row->rank_name)});  // one board for all courses
        else if (course)
          races.boards.push_back({id, std::uint32_t(map), L(course->mapName)});
      }
    else if (row->rank_type == OwnTab && id == BoardId::SingleLadder)
      tabs.push_back(
          {.name = L(row->rank_name),
           .boards = {{BoardId::SingleLadder, 0, L("ID_LadderAlone")}, {BoardId::TeamLadder, 0, L("ID_LadderTeam")}}});
    else if (row->rank_type == OwnTab)
      tabs.push_back({.name = L(row->rank_name), .boards = {{id, 0, L(row->rank_name)}}});
  }
  // An empty collective tab would break the code that reads its first board, so it is dropped.
  for (Tab* more : {&others, &races})
    if (!more->boards.empty()) tabs.push_back(std::move(*more));
  return tabs;
}

void RankMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("TabGrid", mTabItems);
  mTabItems.OnNew([this](TabCell& tab) { tab.OnSelect = {this, &RankMainUILogic::OnClickTabButton}; });
  mFilters.Init(Find<engine::Node>("Filters"));
  mFilters.OnClickTabCallBack = {this, &RankMainUILogic::OnClickFilterItem};
  mRanking = AddSubUI<RankListUILogic>("Ranking");
  mRanking->beginsWithPlace = true;
  mRanking->OnTap = {this, &RankMainUILogic::OpenPopUpBox};
  mRewards = AddSubUI<SeasonRewardPanel>("RewardSub");
  mGrades = AddSubUI<SeasonLadderAwardUILogic>("LeveRewardlSub");
  need("OperateBox", mOperateBox);
  // The panel gets its board before it opens, and it is the one shown at the time of the click,
  // not when the handler was made.
  need("SeasonButton").click({*this, [this](const Ref<engine::Node>&) {
                                mRewards->Choose(Shown().id);
                                PushUIBase(mRewards);
                              }});
  // The team ladder opens the team's grades; the other boards open those for single players.
  need("LevelButton").click({*this, [this](const Ref<engine::Node>&) {
                               const bool team = Shown().id == BoardId::TeamLadder;
                               PushUIBase(mGrades, int(team ? SeasonDataManager::Team : SeasonDataManager::Alone));
                             }});
  need("HistoryButton").click({*this, [](const Ref<engine::Node>&) { UICommon::ShowQuickUI({QUI_Career}); }});
  need("ShopButton").click({*this, [](const Ref<engine::Node>&) {
                              SoundReplace::PlayUISound("点击天梯商店");
                              UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::int32_t(EShopShowType::RankUI));
                            }});
  need("HelpButton").click({*this, [](const Ref<engine::Node>&) {
                              SoundReplace::PlayUISound("点击帮助");
                              UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L("ID_Rank_Help")});
                            }});
}

void RankMainUILogic::ShowUI(const Param& param) {
  const bool returns = IsCovered();  // from a screen that was opened over this one
  if (!returns) SoundReplace::PlayUISound("打开排行榜");
  Listen(SeasonDataManager::Ins().changed, &RankMainUILogic::ReloadDatas);
  // A return from a covering screen keeps the tab and board. The tabs are built again if there
  // were none, for instance because the tables gave no rows before.
  if (!returns || mTabs.empty()) {
    mTabs = MakeTabs();
    mCurTab = mCurBoard = 0;
    // An unknown id leaves the first board of the first tab. The id of the team ladder, when it
    // shares a tab, ends the search there with mCurBoard 1; the id of the race board finds its
    // first course.
    const auto wanted = param.Int();
    for (std::size_t tab = 0; wanted && tab < mTabs.size(); ++tab) {
      const auto& boards = mTabs[tab].boards;
      const auto board = std::ranges::find(boards, std::uint32_t(*wanted), &Board::id);
      if (board == boards.end()) continue;
      mCurTab = int(tab);
      mCurBoard = int(board - boards.begin());
      break;
    }
  }
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ShowUsual();
  // Without tabs Shown() would index an empty vector.
  if (mTabs.empty()) return;
  mRanking->ShowUI({});
  LoadRankUI(Shown());
}

void RankMainUILogic::HideUI() {
  if (!IsCovered()) {  // otherwise they return to the rewards that they were reading
    SoundReplace::PlayUISound("关闭（退出）排行榜");
    RankBoards::Ins().Expire();  // who looks again wants to see what has changed meanwhile
    PopAllUI();
  }
  mOperateBox->Close();
  // The list may never have been shown, because ShowUI stops early when there are no tabs.
  if (mRanking->IsVisible()) mRanking->HideUI();
  Screen::HideUI();
}

void RankMainUILogic::OnClickTabButton(int tab) {
  // Without this, a click on the open tab would throw the player back to its first board.
  if (tab == mCurTab) return;
  SoundReplace::PlayUISound("切换排行榜");
  mCurTab = tab;
  // Must precede Shown(): the old number may not exist in the new tab. Coming from the fifth
  // course, index 4 would lie beyond the end of a tab with one board.
  mCurBoard = 0;
  LoadRankUI(Shown());
  SlideIn(mRanking->GetGameObject());
}

void RankMainUILogic::OnClickFilterItem(std::shared_ptr<CommonTabData> filter) {
  if (filter->TabIndex == mCurBoard) return;
  SoundReplace::PlayUISound("切换排行榜");
  mCurBoard = filter->TabIndex;
  ShowBoard(Shown());
  SlideIn(mRanking->GetGameObject());
}

void RankMainUILogic::LoadRankUI(const Board& board) {
  const auto& boards = mTabs[std::size_t(mCurTab)].boards;
  // The names keep the order of the boards, so the TabIndex of a clicked filter can serve as
  // mCurBoard.
  std::vector<CommonTabUILogic::Name> names;
  for (const Board& one : boards) names.push_back({one.name, one.id});
  mFilters.ResetTabIndex(mCurBoard);
  mFilters.LoadNames(names);
  ShowBoard(board);
}

void RankMainUILogic::ShowBoard(const Board& board) {
  // The box belongs to a player of the list that is about to be replaced.
  mOperateBox->Close();
  ReloadDatas();
  mRanking->Choose(board.id, board.course);
}

void RankMainUILogic::ReloadDatas() {
  // The season's signal can arrive while there are no tabs, so the check in ShowUI isn't enough.
  if (mTabs.empty()) return;
  const bool grades = SeasonDataManager::Ins().IsShowRed();
  mTabItems.Show(mTabs, [this, grades](TabCell& cell, const Tab& tab, int index) {
    const std::uint32_t id = tab.boards.front().id;
    // The ladder's tab can begin with either id, depending on how MakeTabs has treated the split.
    // The red point is left off the tab that is already open.
    const bool ladder = id == BoardId::SingleLadder || id == BoardId::Ladder;
    cell.Show(tab, index, index == mCurTab, grades && index != mCurTab && ladder);
  });
  UpdateActive("Filters", mTabs[std::size_t(mCurTab)].boards.size() > 1);
  const auto& rewards = GetMetaDataMap<StdRankReward>();
  // In this table rank_type is compared with the id of a board, unlike the rank_type of StdRank,
  // which sorts rows into tabs.
  UpdateActive("SeasonButton", std::ranges::any_of(rewards, [this](const StdRankReward& row) {
                 return row.rank_type == std::int64_t(Shown().id);
               }));
  for (const char* button : {"LevelButton", "ShopButton"}) UpdateActive(button, IsLadder());
  UpdateActive("HistoryButton",
               IsLadder() && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Career)));
  UpdateActive("LevelButtonRed", grades);
  // Writes the time for the new board at once instead of leaving the old text until the next
  // second.
  EverySecond();
}

void RankMainUILogic::EverySecond() {
  const auto& season = SeasonDataManager::Ins().SeasionInfo;
  const bool week = !mTabs.empty() && Shown().id == BoardId::WeekExp;
  // Later lines read season only where this is true, so a missing season leads to no countdown.
  const bool ends = season && !mTabs.empty() && (week || IsLadder());
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // A ranked battle that begins in the last minutes may count for the next season.
  const bool settles = ends && !week && SeasonDataManager::Ins().IsSettling();
  // With the settlement at 1000 and the end at 1600, a ladder at time 900 counts 100 seconds to
  // the settlement. At 1100, while the season is settling, it counts 500 to the end.
  const std::int64_t end = !ends     ? 0
                           : week    ? std::int64_t(season->PersonalEndTime)
                           : settles ? std::int64_t(season->EndTime)
                                     : std::int64_t(season->SettlementTime);
  const std::int64_t left = ends ? end - now : 0;
  std::string text;
  if (left > 0)
    text = Format(L(week      ? "ID_RankWeekEnds"
                    : settles ? "ID_RankNewSeasonStart"
                              : "ID_LadderSeasonEnds"),
                  GameUtil::FormatTimerToStringEx(left));
  else if (!mTabs.empty() && Shown().id == BoardId::WinRate)
    text = L("ID_RankTip1");
  // The week's board runs on its own time, so the name of the season isn't put above its text.
  const Seasons* current = ends && !week ? CareerManager::Ins().GetCurSeason() : nullptr;
  UpdateLabel("RefreshTime", current ? L(current->DisplayName) + "\n" + text : text);
  // Depends on the text without the season's name: a name alone doesn't keep the head visible, but
  // several boards do.
  UpdateActive("Head", !text.empty() || (!mTabs.empty() && mTabs[std::size_t(mCurTab)].boards.size() > 1));
}

void RankMainUILogic::OpenPopUpBox(const RankRow& row) {
  mOperateBox->Open(row.Person(), "", row.GetItemObj(),
                    {{"ID_RankViewOtherVehicle", &DepotStageEvent::SendToServerRankShareVehicle}});
}
