/*
 * Runs the task screen, whose three tabs share one list that is refilled from the store of the
 * chosen tab. Store changes and tab changes both end in ReloadDatas, which draws the tabs, then
 * the main-line row, then the list. The main-line row stands outside the list and has its own
 * closing animation, during which ShowLine leaves it alone. Claims of tasks and of the main line
 * go through mTasks.wait, and their results come back as changes of the stores.
 */
#include "activities/tasks/TaskMainUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/ServerCalendar.h"
#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_TASKACH.h"
#include "rules/activities/TaskConditions.h"
#include "rules/activities/TaskRewards.h"
#include "state/activities/tasks/Achievements.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/activities/tasks/MainLineTasks.h"
#include "state/activities/tasks/TaskRequests.h"
#include "state/lobby/SettingDatas.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_TASKACH;
using namespace PROTO_TASKDAILY;

namespace {

// The main line counts for the daily tab because its row is shown there. Its entry is null when no
// step is left, hence the test before the status is read.
bool IsDailyRed() {
  const TaskLog::Entry* line = MainLineTasks::Ins().Now();
  return DailyTasks::Ins().IsHaveTaskDailyReward() || TaskDataManager::Ins().IsHaveCanGetBox() ||
         (line && line->status == kTaskWaits);
}

// Indexed by ETaskType, so the order must follow its values 0 to 2. MainLine has no tab of its
// own.
constexpr std::string_view kTabs[] = {"ID_Task_DailyTask", "ID_Task_AchTask", "ID_Task_AchDisplay"};

}  // namespace

class TaskMainUILogic::TaskTabItem : public ChoiceCell<std::int32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(std::int32_t tab, bool chosen) {
    mTData = tab;
    RootObj->name = Format("TaskTab{0}", tab);
    UpdateLabel("BtnItemLabel", L(kTabs[tab]));
    ShowChosen(chosen);
    const auto type = ETaskType(tab);
    // AchDisplay matches neither test, so the tab with the finished achievements has no mark.
    UpdateActive("Red", (type == ETaskType::Daily && IsDailyRed()) ||
                            (type == ETaskType::Ach && Achievements::Ins().IsHaveTaskAchReward()));
  }
};

void TaskMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("TabGrid", mTaskTabItems);
  mTaskTabItems.OnNew([this](TaskTabItem& tab) { tab.OnSelect = {this, &TaskMainUILogic::OnClickTabButton}; });
  need("TaskLeft", mLeft);
  mLeft->OnEnd = {this, &TaskMainUILogic::ReloadDatas};  // the new day's tasks can come before the old countdown ends
  need("TaskSub", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t task) {
                      PlayerReports::TaskClaimed(int(mCurTab), task);
                      // The list holds daily tasks or achievements, and the ids alone don't tell
                      // which, so the current tab picks the request. The daily id is stored before
                      // sending, so that it is already there when the answer comes.
                      if (mCurTab == ETaskType::Daily) {
                        DailyTasks::Ins().claimed = task;
                        mTasks.wait.Send(TCM_TASKDAILY_GETREWARD{.taskstdid = task});
                      } else {
                        mTasks.wait.Send(TCM_TASKACH_GETREWARD{.ach_id = task});
                      }
                    }};
  mTasks.OnMore = {*this, [this](std::uint32_t achievement) {
                     mFollowUp->Choose(achievement);
                     PushUIBase(mFollowUp);
                   }};
  mFollowUp = AddSubUI<TaskFollowUpUILogic>("FollowUpTaskSub");
  need("LineTaskObj", mLineTask);
  mLineTask->OnClaim = {*this, [this](std::uint32_t task) {
                          PlayerReports::TaskClaimed(PlayerReports::MainLineTask, task);
                          MainLineTasks::OnMainLineTaskGetAward(mTasks.wait, task, false);
                        }};
  // The main-line row isn't a cell of the list, so its button has to be given to the list's wait
  // separately.
  mTasks.wait.Holds(mLineTask->ClaimButton());
  mProgress = AddSubUI<TaskProgressUILogic>("TaskProgressParent");
}

void TaskMainUILogic::ShowUI(const Param& param) {
  SoundReplace::PlayUISound("打开任务");
  // Who looks in before there is a reward still needs the finger that will lead to it.
  if (MainLineTasks::Ins().tasks.Waits() && !SettingDatas::Ins().UsedCustomSetting(SettingDatas::Type_Task_Use))
    DepotStageEvent::SendCustonSetting({{.Id = SettingDatas::Type_Task_Use, .nValue = 1}});
  Listen(DailyTasks::Ins().daily.changed, &TaskMainUILogic::ReloadDatas);
  Listen(Achievements::Ins().changed, &TaskMainUILogic::ReloadDatas);
  Listen(MainLineTasks::Ins().tasks.changed, &TaskMainUILogic::ReloadDatas);
  Listen(TaskDataManager::Ins().OnRefreshTaskProgress, &TaskMainUILogic::ReloadDatas);
  // Starts with the tab that has rewards to claim, unless a jump names one or the player returns from another screen.
  const bool returns = IsCovered();
  const auto wanted = param.Int();
  // A return keeps the tab. A parameter of 1 opens the achievements and 2 the finished ones; 0 or
  // a number out of range leads to the daily tab, even if only achievements have rewards. Without
  // a parameter, achievements come first only when the daily tab has nothing to claim.
  mCurTab = returns                                                                 ? mCurTab
            : wanted && *wanted >= 1 && *wanted <= 2                                ? ETaskType(*wanted)
            : !wanted && !IsDailyRed() && Achievements::Ins().IsHaveTaskAchReward() ? ETaskType::Ach
                                                                                    : ETaskType::Daily;
  // Zero means that no step has been displayed yet. A main line that advanced while the screen was
  // closed then shows its new step at once, without the closing animation.
  mLineTaskID = 0;
  Screen::ShowUI(param);
  SlideIn(Find<engine::Node>("List"));
  mPlayerCurrencyUI->ShowUsual();
  DepotStageEvent::SendToServerTaskAchGetData();
}

void TaskMainUILogic::HideUI() {
  // Under another screen the open panels stay as they are, since ShowUI keeps the tab on the way
  // back. Only a real exit plays the sound and pops them.
  if (!IsCovered()) {
    SoundReplace::PlayUISound("关闭（退出）任务");
    PopAllUI();
  }
  Screen::HideUI();
}

void TaskMainUILogic::OnClickTabButton(std::int32_t tab) {
  // The exchange stores the new tab and gives back the old one, so a tap on the open tab ends here
  // without sound or slide.
  if (std::exchange(mCurTab, ETaskType(tab)) == ETaskType(tab)) return;
  PopAllUI();  // an achievement's next steps may lead to the daily tasks
  SoundReplace::PlayUISound("切换页面");
  ReloadDatas();
  SlideIn(Find<engine::Node>("List"));
}

void TaskMainUILogic::ReloadDatas() {
  // All tabs are redrawn at each reload, because their red marks also depend on stores whose tasks
  // aren't in the list now.
  mTaskTabItems.Show(std::vector<std::int32_t>{0, 1, 2},
                     [this](TaskTabItem& cell, std::int32_t tab) { cell.Show(tab, ETaskType(tab) == mCurTab); });
  const bool daily = mCurTab == ETaskType::Daily;
  UpdateActive("Tip", daily);
  if (daily) mLeft->Until(ServerCalendar::Hour(1, 0), "ID_Task_NewIn");
  // Reloads repeat while the daily tab is open, so the panel is pushed only if it isn't there yet.
  if (daily && !mProgress->IsVisible()) PushUIBase(mProgress);
  ShowLine();
  if (daily)
    ShowDaily();
  else
    ShowAchievements(mCurTab == ETaskType::Ach ? Achievements::Ins().Open() : Achievements::Ins().Finished());
}

void TaskMainUILogic::ShowLine() {
  const bool daily = mCurTab == ETaskType::Daily;
  const TaskLog::Entry* line = daily ? MainLineTasks::Ins().Now() : nullptr;
  // Skipped on the other tabs, which leaves mLineTaskID at the old step. If the main line advances
  // meanwhile, its rewards fly when the player comes back to the daily tab.
  if (daily) LeaveLineStep(line ? line->id : 0);
  // The closing row must go on showing the finished step. The end of the animation clears the flag
  // and calls ShowLine again.
  if (mLineLeaves) return;
  const auto* row = line ? GetMetaData<StdTaskMain>(line->id) : nullptr;
  UpdateActive("Line", row != nullptr);
  // A row without a name takes its description as the title and a general text below it.
  if (row)
    mLineTask->ReloadDatas(MainLineTasks::Ins().tasks.Fill(
        {.id = line->id,
         .name = L(row->taskName.empty() ? row->describe : row->taskName),
         .text = L(row->taskName.empty() ? "ID_TaskMainMain" : row->describe),
         .icon = "task.main",
         .rewards = ReadPairs(*row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair),
         .jump = row->guideButton},
        TaskConditions::Of(*row)));
}

// When the main line advances, the rewards of the finished step fly to the currencies. Its row closes, and opens again
// with the next step, if there is one.
void TaskMainUILogic::LeaveLineStep(std::uint32_t next) {
  constexpr int kCloses = 5, kOpens = 6;  // groups of the row's tweens
  // With step 3 displayed and step 4 arriving, 3 is kept here and the row closes. The new id is
  // stored at once, so the ShowLine at the end of the animation finds no difference and doesn't
  // start another one.
  const std::uint32_t before = std::exchange(mLineTaskID, next);
  // Nothing was displayed before, or the same step only made progress: the row is just refilled.
  if (!before || before == next) return;
  mLineTask->FlyRewards({});
  if (!next) UIHelper::ShowToast({L("ID_TaskMainOver")});
  mLineLeaves = true;
  // The flag has to be cleared first, since ShowLine returns early while it is set.
  const auto open = [this] {
    mLineLeaves = false;
    ShowLine();
    UIHelper::PlayTweenWithGroup(mLineTask->GetItemObj(), kOpens, {}, true, true, true);
  };
  UIHelper::PlayTweenWithGroup(mLineTask->GetItemObj(), kCloses, {*this, open});
}

void TaskMainUILogic::ShowDaily() {
  std::vector<TaskData> tasks;
  // The rewards are read for the player's present military rank.
  for (const StdTaskDaily* row : DailyTasks::Ins().Shown())
    tasks.push_back(DailyTasks::Ins().daily.Fill({.id = std::uint32_t(row->protoID),
                                                  .name = L(row->taskName),
                                                  .text = L(row->describe),
                                                  .icon = Format("task_type_1{0}", row->icon),
                                                  .points = row->GetPoint,
                                                  .rewards = RewardsOf(*row, GlobalDatas::Datas().Militaryrank()),
                                                  .jump = row->guideButton},
                                                 TaskConditions::Of(*row)));
  UpdateActive("NoTasks", tasks.empty());
  UpdateLabel("NoTasks", L("ID_Task_NoneToday"));
  // The points of a claimed task fly to these two icons. ShowAchievements empties the targets,
  // because both lists use the same cells.
  mTasks.points = {mProgress->GetTaskProgressIconTrans(ProgressType::E_Daily),
                   mProgress->GetTaskProgressIconTrans(ProgressType::E_Week)};
  mTasks.Show(std::move(tasks), std::int64_t(mCurTab));
}

void TaskMainUILogic::ShowAchievements(const std::vector<const StdTaskAch*>& rows) {
  const Achievements& all = Achievements::Ins();
  std::vector<TaskData> tasks;
  for (const StdTaskAch* row : rows) {
    tasks.push_back(all.Describe(*row));
    // An achievement has next steps if at least one row names it in needTask. The finished ones
    // are never marked, so they don't lead to the follow-up panel.
    tasks.back().more = mCurTab == ETaskType::Ach &&
                        std::ranges::count(GetMetaDataMap<StdTaskAch>(), row->protoID, &StdTaskAch::needTask) > 0;
  }
  UpdateActive("NoTasks", tasks.empty());
  UpdateLabel("NoTasks", L(mCurTab == ETaskType::Ach ? "ID_Task_NoneLeft" : "ID_Task_None"));
  mTasks.points.clear();
  mTasks.Show(std::move(tasks), std::int64_t(mCurTab));
}
