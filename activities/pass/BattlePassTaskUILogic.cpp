/*
 * Shows the task lists of a pass together with its level, and claims the rewards. ShowTabs chooses
 * a list number and builds the tabs, a tab click stores its own number in mList, and ShowTasks
 * fills the list from that number. Changes in the pass or its tasks arrive at ReloadDatas, which
 * refreshes the red marks and the tasks, or builds the tabs again when the week has changed. A
 * list number is the task type times 100 plus a tab counted from 1.
 */
#include "activities/pass/BattlePassTaskUILogic.h"

#include "base/Format.h"
#include "engine/ui/controls/slider.h"
#include "net/session/NetSubsystem.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_TASKCOND.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

using namespace PROTO_ITEMPACK;

namespace {

constexpr int kOnlineTasks = 102;  // the list of tasks for time in the game

void AskForOnlineTime() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_BATTLEPASS, PROTO_BATTLEPASS::CM_TASK_ONLINE_REFRESH);
}

}  // namespace

void BattlePassTaskUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("RewardScrollView", mNextRewards);
  need("DailyTab").click(this, &BattlePassTaskUILogic::ClickDaily);
  need("WeeklyTab").click(this, &BattlePassTaskUILogic::ClickWeekly);
  LoadHelp();
  need("OneKeyButton").click(this, &BattlePassTaskUILogic::OnOnekeyAllTask);
  mTaskTabUILogic.Init(Find<engine::Node>("TaskTabObj"));
  mTaskTabUILogic.OnClickTabCallBack = {this, &BattlePassTaskUILogic::ClickTabCallBack};
  need("TaskSub", mTasks);
  mTasks.OnClaim = {this, &BattlePassTaskUILogic::ClaimTask};
  // Single claims and the claim of all tasks are sent through the same wait, so this button is
  // tied to it as well.
  mTasks.wait.Holds(Find<engine::Node>("OneKeyButton"));
}

void BattlePassTaskUILogic::ShowUI(const Param& param) {
  SoundReplace::PlayUISound("打开任务");
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BattlePassTaskUILogic::UpdateBattlePassinfo);
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BattlePassTaskUILogic::ReloadDatas);  // honour opens tasks
  Listen(Pass().Tasks.tasks.changed, &BattlePassTaskUILogic::ReloadDatas);
  if (mKind == PassKind::Battle) AskForOnlineTime();
  // Makes UpdateBattlePassinfo take the coming display for the first one, so a level gained while
  // the screen was hidden plays no effect.
  mLevel = 0;
  const bool returns = IsCovered();  // from a task's screen: to the same list
  if (!returns) mETaskType = EBattlePassTaskType::NDaily;
  // A new day may have begun meanwhile. Showing the list marks it as seen.
  if (mETaskType == EBattlePassTaskType::DDaily && Pass().IsHaveTaskReward(mETaskType)) OfferHonour();
  Screen::ShowUI(param);
  mPlayerCurrencyUI->ShowUsual({Look().money});
  UpdateBattlePassinfo();
  ShowTabs(returns ? mList : 0);
}

// ---- the level

void BattlePassTaskUILogic::UpdateBattlePassinfo() {
  const BattlePassManager& pass = Pass();
  UpdateLabel("BPLevLabel", Format("{0}", pass.BattlePassLevel));
  const std::uint32_t before = std::exchange(mLevel, pass.BattlePassLevel);
  // Only a rise that happens on screen is celebrated: 7 to 8 plays the effect, while 0 to 7 (first
  // display) and 30 to 1 (a fall) don't.
  if (before && before < mLevel) {
    UIHelper::PlayParitcle(Find<engine::Node>("razi_ui_BattlePassFrame_lv_jia"), true);
    UICommonUtil::PlayTweenByTarget(Find<engine::Node>("BPLevLabel"), 1);
  }
  UpdateLabel("ExpLabel", pass.GetCurExpAndNextExp());
  UpdateValue(Find<engine::Slider>("Levprogeress"), pass.GetExpProgress());
  const Items next = pass.GetLevRewardList(1, false);
  UpdateActive("LevRewardLabel", !next.empty());
  mNextRewards.Show(next, &PublicRewardItem::ShowReward);
  // The season's title and name are used only when the pass has at least two custom parameters;
  // the career pass leaves both labels empty.
  const bool named = mKind == PassKind::Battle && pass.Bpcumtom_param_list.size() > 1;
  UpdateLabel("SSNameLabel", named ? pass.SeasonTitle() : "");
  UpdateLabel("SSName", named ? pass.SeasonName() : "");
}

// ---- tabs: daily or weekly tasks, and below them the kinds of daily tasks or the weeks

void BattlePassTaskUILogic::OnClickTabButton(EBattlePassTaskType type) {
  // The exchange stores the new type before ShowTabs reads it and returns the old one, so a click
  // on the type already shown ends here.
  if (std::exchange(mETaskType, type) == type) return;
  SoundReplace::PlayUISound("切换页面");
  ShowTabs();
  if (type == EBattlePassTaskType::DDaily) OfferHonour();
}

void BattlePassTaskUILogic::ShowTabs(int list) {
  const bool daily = mETaskType == EBattlePassTaskType::NDaily;
  UpdateEnabled(Find<engine::Button>("DailyTab"), !daily);
  UpdateEnabled(Find<engine::Button>("WeeklyTab"), daily);
  const bool hasTabs = mKind == PassKind::Battle;
  UpdateActive("TaskTabObj", hasTabs);
  // Must be stored before ReloadDatas runs below. That calls ShowTabs again while the weekly type
  // is shown and mWeek differs from the current week, so with an old value the two would call each
  // other without end.
  mWeek = Pass().Tasks.CurrentTaskWeek;
  // Daily tasks and the career pass, which has no tabs, start with list 1 of their type. Weekly
  // tasks of the battle pass start with the current week: for a type value of 2, week 3 gives 203.
  mList = list ? list : int(mETaskType) * 100 + (daily || !hasTabs ? 1 : mWeek);
  if (hasTabs) {
    constexpr int kKinds = 2, kWeeks = 4;
    mTabDataList.clear();
    for (int tab = 1; tab <= (daily ? kKinds : kWeeks); ++tab) {
      const int tasks = int(mETaskType) * 100 + tab;
      auto data = std::make_shared<CommonTabData>();
      data->TabIndex = tab - 1;
      data->CustomID = std::uint32_t(tasks);
      data->TabName =
          daily ? L(Format("ID_BattlePass_CareerTaskTab_{0}", tasks)) : L(Format(L("ID_BattlePass_WeekTitle"), tab));
      data->IsShowRedPoint = Pass().Tasks.IsHaveReward(mKind, tasks, Pass().BattlePassHonorUnlock);
      mTabDataList.push_back(std::move(data));
    }
    mTaskTabUILogic.LoadGrid(mTabDataList);
    // The last two digits are the tab counted from 1, but the grid counts from 0, so list 203
    // selects index 2.
    mTaskTabUILogic.OnClickTabByIndex(mList % 100 - 1);
  }
  ReloadDatas();
}

void BattlePassTaskUILogic::ClickTabCallBack(std::shared_ptr<CommonTabData> tab) {
  mList = int(tab->CustomID);
  // The online time on display is the value that the manager holds, so opening this list asks for
  // a newer one.
  if (mList == kOnlineTasks) AskForOnlineTime();
  ShowTasks();
}

void BattlePassTaskUILogic::RefreshTabPoint() {
  const BattlePassManager& pass = Pass();
  const auto waits = [&](EBattlePassTaskType type) {
    return pass.Tasks.IsHaveRewardByType(mKind, type, pass.BattlePassHonorUnlock);
  };
  const bool daily = waits(EBattlePassTaskType::NDaily), weekly = waits(EBattlePassTaskType::DDaily);
  UpdateActive("DailyRed", daily);
  UpdateActive("WeeklyRed", pass.IsHaveTaskReward(EBattlePassTaskType::DDaily));  // also reminds of the honour track
  // Goes by claimable rewards alone. The weekly mark can't decide this, as it may also be lit when
  // there is nothing to claim.
  UpdateActive("OneKeyButton", daily || weekly);
  for (const auto& tab : mTabDataList)
    tab->IsShowRedPoint = pass.Tasks.IsHaveReward(mKind, int(tab->CustomID), pass.BattlePassHonorUnlock);
  // The career pass never fills this list, so it has no grid to refresh.
  if (!mTabDataList.empty()) mTaskTabUILogic.RefreshItem();
}

// The weekly tasks of the career pass ask players without its honour track whether they want it.
void BattlePassTaskUILogic::OfferHonour() {
  const bool sells = GlobalDatas::Datas().CurServerTime() < Pass().BpbuyendTime;
  if (mKind != PassKind::Career || Pass().BattlePassHonorUnlock || !sells) return;
  UIHelper::PushDialog({.Desc = L("ID_BattlePass_Main_13"),
                        .OKStr = L("ID_BattlePass_Main_11"),
                        .OKCallback = {*this, [this] { Look().openHonour(); }},
                        .CancelStr = L("ID_Cancel")});
}

// ---- tasks

void BattlePassTaskUILogic::ReloadDatas() {
  // An mWeek of 0 means that the tabs haven't been filled yet. If week 2 turns into week 3 while
  // weekly tasks are shown, the tabs are built again and the battle pass moves to week 3. Daily
  // tasks stay where they are.
  const bool nextWeek = mWeek && mWeek != Pass().Tasks.CurrentTaskWeek && mETaskType == EBattlePassTaskType::DDaily;
  if (nextWeek) return ShowTabs();
  if (mETaskType == EBattlePassTaskType::DDaily) Pass().MarkPassDay();  // also if a new day begins meanwhile
  RefreshTabPoint();
  ShowTasks();
}

void BattlePassTaskUILogic::ShowTasks() {
  const BattlePassManager& pass = Pass();
  const bool online = mKind == PassKind::Battle && mList == kOnlineTasks;
  std::vector<TaskData> tasks = pass.Tasks.GetTaskList(mKind, mList, pass.BattlePassHonorUnlock);
  // Decides which reason an empty list gives: the season has ended, or there are just no tasks to
  // show.
  const bool over = pass.BPendTime <= GlobalDatas::Datas().CurServerTime();
  UpdateActive("OpenPrompt", tasks.empty());
  UpdateLabel("OpenPrompt", L(over ? "ID_Pass_TasksOver" : "ID_BattlePass_TaskPrompt"));
  UpdateActive("OnlineTimePrompt", online);
  UpdateLabel("OnlineTimePrompt", Format(L("ID_BattlePass_OnlinePrompt"), pass.Tasks.OnlineTime));
  mTasks.Show(std::move(tasks), mList);
}

// The task list calls this through OnClaim. Nothing is marked as claimed here; the display follows
// when the manager reports a change. Each pass has its own message for this.
void BattlePassTaskUILogic::ClaimTask(std::uint32_t task) {
  PlayerReports::TaskClaimed(int(mETaskType), task);
  if (mKind == PassKind::Career)
    mTasks.wait.Send(PROTO_CAREER::TCM_CAREER_TASK_REWARD{.TaskID = task});
  else
    mTasks.wait.Send(PROTO_BATTLEPASS::TCM_TASK_BATTLEPASS_GETREWARD{.taskstdid = task});
}

void BattlePassTaskUILogic::OnOnekeyAllTask() {
  mTasks.ClaimsAll();
  if (mKind == PassKind::Career) {
    mTasks.wait.Send(PROTO_CAREER::TCM_CAREER_ONEKEY{.task_type = PROTO_TASKCOND::ModuleSrc_TaskCareer});
  } else {
    mTasks.wait.Send(PROTO_CMD_TYPE::CMD_TYPE_BATTLEPASS, PROTO_BATTLEPASS::CM_TASK_BATTLEPASS_ONEKEY);
  }
}
