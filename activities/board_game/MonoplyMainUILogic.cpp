/*
 * Runs the board game's entry page, with the tasks and the leaderboard as two panels of which
 * Choose shows one at a time. The state lives in MonoplyGameManager: the page listens to it, then
 * asks the server for tasks and progress, and redraws when the manager reports a change. Claims
 * for tasks and progress boxes go out through the wait of their own list. The board and the shop
 * are separate screens pushed on top.
 */
#include "activities/board_game/MonoplyMainUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "tables/enums.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>
#include <utility>
#include <vector>

class MonoplyGameUILogic;
class ShopMainUILogic;

using namespace PROTO_RICHMAN;

// ---- MonoplyTaskUILogic: tasks

void MonoplyTaskUILogic::LoadResource() {
  need("Tasks", tasks_);
  // A claim only sends the request. The list is drawn anew when TaskList reports a change, not
  // here.
  tasks_.OnClaim = {*this, [this](std::uint32_t task) {
                      Services::Ins().PointEvent("奖励领取点击", Format("{0}|1", task));
                      tasks_.wait.Send(TCM_RICHMAN_TASK_REWARD{.TaskID = task});
                    }};
}
void MonoplyTaskUILogic::ShowUI(const Param& param) {
  Listen(MonoplyGameManager::Ins().TaskList.changed, &MonoplyTaskUILogic::ReloadDatas);
  Screen::ShowUI(param);
  UpdateScrollViewReposition("Tasks");
}
// Goes through the table and not the log, so the table gives order, text and rewards. A task that
// the log doesn't hold is left out, and so is a logged one without a row.
void MonoplyTaskUILogic::ReloadDatas() {
  const TaskLog& log = MonoplyGameManager::Ins().TaskList;
  std::vector<TaskData> tasks;
  for (const StdRichmanTask& row : GetMetaDataMap<StdRichmanTask>())
    if (log.Find(std::uint32_t(row.ID)))
      tasks.push_back(log.Fill({.id = std::uint32_t(row.ID),
                                .name = L(row.Tasktips),
                                .rewards = ReadPairs(row, "item{}", "number{}", PairRule::StopAtEmptyPair)},
                               int(row.StdTaskComplete)));
  tasks_.Show(std::move(tasks));
}

// ---- MonoplyRankUILogic: the leaderboard

namespace {

std::vector<ItemCount> PrizeIn(const StdRichmanRank& band) {
  return ReadPairs(band, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair);
}
std::vector<ItemCount> PrizeOfPlace(std::uint32_t place) {
  // Both limits belong to the band: one from 4 to 10 covers the places 4 and 10, but not 11. The
  // first band that fits wins, and a place outside them all has no prize. The std::cmp functions
  // compare by value even where one side is signed and the other isn't.
  for (const StdRichmanRank& band : GetMetaDataMap<StdRichmanRank>())
    if (std::cmp_less_equal(band.RANKLowerLimit, place) && std::cmp_greater_equal(band.RANKUpperLimit, place))
      return PrizeIn(band);
  return {};
}

}  // namespace

// Clearing first keeps a repeated call from doubling the bands. They are sorted by CustomID, so
// the order of the table's rows doesn't matter.
void MonoplyRankRewards::InitData() {
  mRewardDatas.clear();
  for (const StdRichmanRank& row : GetMetaDataMap<StdRichmanRank>())
    mRewardDatas.push_back(RankBand(int(row.ID), row.RANKLowerLimit, row.RANKUpperLimit, PrizeIn(row)));
  std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
}

MonoplyRankUILogic::MonoplyRankUILogic() : RankListUILogic(BoardId::BoardGame, 50) { mPrizeOf = &PrizeOfPlace; }
void MonoplyRankUILogic::LoadResource() {
  RankListUILogic::LoadResource();
  rewards_ = AddSubUI<MonoplyRankRewards>("Rewards");
}
void MonoplyRankUILogic::ShowUI(const Param& param) {
  RankListUILogic::ShowUI(param);
  const std::uint32_t coins = MonoplyGameManager::Ins().RichmanTotalScore;
  // Asks for a fresh board only if the score has changed since the panel was last shown. The first
  // time, coins_ is empty, value_or gives the current score, and nothing happens; with 300
  // remembered and 450 now, the board is loaded again.
  if (std::exchange(coins_, coins).value_or(coins) != coins) RankBoards::Ins().ShowAnew(BoardId::BoardGame);
}
void MonoplyRankUILogic::ReloadDatas() {
  RankListUILogic::ReloadDatas();
  const RankBoard& board = RankBoards::Ins().Of(BoardId::BoardGame);
  // An empty board counts as having nobody on it only after an answer; before that, it may just
  // not have arrived.
  const bool nobody = board.Entries().empty() && board.answered > 0;
  UpdateActive("RewardTitle", nobody);
  // ReloadDatas can run often, so the reward list is shown or hidden only when its state has to
  // change.
  if (rewards_->IsVisible() != nobody) nobody ? rewards_->ShowUI({}) : rewards_->HideUI();
}

// ---- MonoplyMainUILogic

void MonoplyMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  need("ActivitytimeLabel", left_);
  // When a countdown runs out, the page reloads, which takes it from waiting for the start to the
  // running game, or from there to its end.
  left_->OnEnd = {this, &MonoplyMainUILogic::ReloadDatas};
  need("Progress", progressList_);
  progressList_.OnClaim = {
      *this, [this](std::uint32_t box) { progressList_.wait.Send(TCM_RICHMAN_PROGRESS_REWARD{.RewardID = box}); }};
  need("StartButton").click(this, &MonoplyMainUILogic::OnStart);
  need("TaskButton").click(this, &MonoplyMainUILogic::OnTask);
  need("RankButton").click(this, &MonoplyMainUILogic::OnRank);
  need("HelpBtn").click(this, &MonoplyMainUILogic::OnHelp);
  need("ShopButton").click(this, &MonoplyMainUILogic::OnShop);
  taskUI_ = AddSubUI<MonoplyTaskUILogic>("SubTask");
  rankUI_ = AddSubUI<MonoplyRankUILogic>("SubRank");
}

void MonoplyMainUILogic::ShowUI(const Param& param) {
  Listen(MonoplyGameManager::Ins().changed, &MonoplyMainUILogic::ReloadDatas);
  Screen::ShowUI(param);
  // If the page was merely covered by another screen, the player gets back the panel chosen
  // before; otherwise it starts with the tasks.
  Choose(IsCovered() ? shown_ : taskUI_);
  DepotStageEvent::SendToServerRichManRequestTask();
  DepotStageEvent::SendToServerRichManRequestProgress();
}
void MonoplyMainUILogic::HideUI() {
  taskUI_->HideUI();
  rankUI_->HideUI();
  Screen::HideUI();
}

void MonoplyMainUILogic::ReloadDatas() {
  using namespace PROTO_ITEMPACK;
  const MonoplyGameManager& game = MonoplyGameManager::Ins();
  playerCurrencyUI_->ShowUsual({std::int32_t(MonoplyGameManager::GetRichManExpendItemID()), CurrencyType_Richman});
  const bool open = game.IsOpenRichman();
  // Tells a game that is yet to begin from one that is over, as neither is open. With a begin of
  // 1000 and the clock at 900, the label counts down to 1000 and "Over" stays hidden. Once the
  // game is neither open nor announced, "Over" appears and the countdown gets 0.
  const bool announced = GlobalDatas::Datas().CurServerTime() < game.ActivityBeginTime;
  UpdateTexture("Country", GamePathHelper::GetRichManTexturePath("board"));
  UpdateActive("StartButton", open);
  UpdateActive("PlaceWaits", game.PlaceWaits());
  UpdateActive("Over", !open && !announced);
  if (announced)
    left_->Until(game.ActivityBeginTime, "ID_TimeToStart");
  else
    left_->Until(open ? game.ActivityEndTime : 0, "ID_Board_Time");
  UpdateLabel("ScoreLabel", Format(L("ID_expedition_The_cumulative_money"), game.RichmanTotalScore));
  progressList_.Show(game.Boxes(), game.RichmanTotalScore);
}

// Asks IsOver and not IsOpenRichman, because a game that is closed or only announced still has
// something to show here.
bool MonoplyMainUILogic::IsOutdated() const { return MonoplyGameManager::Ins().IsOver(); }
void MonoplyMainUILogic::EverySecond() {
  if (IsOutdated()) CloseEnded(this);
}

void MonoplyMainUILogic::Choose(const Ref<Screen>& panel) {
  // Has to be compared before shown_ is overwritten, or the panels would never slide. Choosing the
  // same panel again reloads it without the motion.
  if (shown_ != panel) SlideIn(Find<engine::Node>("Panels"));
  shown_ = panel;
  // Hides the other panel along with showing the chosen one. The button of the open panel is
  // disabled, which also marks where the player is.
  for (const auto& [one, button] : {std::pair(taskUI_, "TaskButton"), {rankUI_, "RankButton"}}) {
    one == panel ? one->ShowUI({}) : one->HideUI();
    UpdateEnabled(Find<engine::Button>(button), one != panel);
  }
}

void MonoplyMainUILogic::OnStart() { UISubsystem::PushUIPlugin<MonoplyGameUILogic>(); }
void MonoplyMainUILogic::OnHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_TreasureHelpTitle"), .Rule = L("ID_expedition_help")});
}
void MonoplyMainUILogic::OnShop() { UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, EShopShowType::RichManUI); }
