/*
 * Shows the player's current main-line task as a panel and turns a tap on it into either a claim
 * or a jump. ReloadDatas rebuilds the panel from the task store and runs again whenever the tasks
 * or the unlocked functions change. The celebration is split in two: ReloadDatas decides that one
 * is due, and OnUpdate plays it once the player can see it.
 */
#include "activities/tasks/MainLineTaskTips.h"

#include "lobby/main/Arrival.h"
#include "platform/journal/PlayerReports.h"
#include "rules/activities/TaskConditions.h"
#include "state/activities/tasks/MainLineTasks.h"
#include "state/garage/items/ItemPicture.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/jumps/UICommon.h"

#include <utility>

namespace {
constexpr std::uint32_t kSwitch = 12;  // a switch of the server, which hides the panel
}  // namespace

void MainLineTaskTips::LoadResource() {
  need("BG").click(this, &MainLineTaskTips::OnClickMainLineTask);
  mClaiming.Holds(Find<engine::Node>("BG"));
}

void MainLineTaskTips::ShowUI(const Param& param) {
  Listen(MainLineTasks::Ins().tasks.changed, &MainLineTaskTips::ReloadDatas);
  Listen(FunctionUnlocks::Ins().UnlockCompleteHandler, &MainLineTaskTips::ReloadDatas);
  // Forgetting the last celebrated task lets a reward that is still unclaimed be celebrated again
  // at each opening.
  mFinished = 0;
  Screen::ShowUI(param);
  WaitForGuide();
}
// Hidden during the beginner's guide, which tells players what to do.
void MainLineTaskTips::WaitForGuide() {
  if (GuideDatas::IsFinished())
    ReloadDatas();
  else
    After(1, [this] { WaitForGuide(); });
}

void MainLineTaskTips::ReloadDatas() {
  const auto* state = MainLineTasks::Ins().Now();
  const bool shown = state && CustomParams::Ins().Allows(kSwitch) && GuideDatas::IsFinished() &&
                     FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::MainLineTask));
  // A task without a row counts like a hidden panel: the pointer is null in both cases, and
  // ActiveRoot switches everything off.
  const StdTaskMain* task = shown ? GetMetaData<StdTaskMain>(state->id) : nullptr;
  ActiveRoot(task);
  if (!task) return;
  const bool done = state->status == kTaskWaits;
  const TaskData now = MainLineTasks::Ins().tasks.Fill({.id = state->id}, TaskConditions::Of(*task));
  UpdateLabel("TaskDesLab", L(task->describe));
  UpdateLabel("TaskTips", done ? L("ID_Receive") : ProgressText(now));
  UpdateActive("Done", done);
  // Each finished task is celebrated once. With task 7 waiting, the first reload finds 0 in
  // mFinished and sets the flag; later reloads find 7 and only keep a flag that OnUpdate hasn't
  // used yet.
  mCelebrates = done && (mCelebrates || mFinished != state->id);
  if (done) mFinished = state->id;
  const auto rewards = ReadPairs(*task, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair);
  // Only the first reward is shown. Without one, or without a row for its item, the reward part is
  // hidden.
  const auto* item = rewards.empty() ? nullptr : GetMetaData<StdItem>(rewards[0].id);
  UpdateActive("Reward", item != nullptr);
  if (!item) return;
  UpdateTexture("RewardIcon", PictureOfItem(*item));
  UpdateLabel("RewardCount", std::to_string(rewards[0].count));
}

void MainLineTaskTips::OnUpdate(float) {
  if (!mCelebrates || !Arrival::Ins().InSight()) return;
  mCelebrates = false;
  UIHelper::PlayParitcle(Find<engine::Node>("Finished"), true);
}

void MainLineTaskTips::OnClickMainLineTask() {
  const auto* state = MainLineTasks::Ins().Now();
  // Looks the task up again, so that a tap acts on the store's present state and not on that of
  // the last reload.
  const StdTaskMain* task = state ? GetMetaData<StdTaskMain>(state->id) : nullptr;
  if (!task) return;
  if (state->status == kTaskWaits) {
    PlayerReports::TaskClaimed(PlayerReports::MainLineTask, state->id);
    SoundReplace::PlayUISound("点击领取");
    MainLineTasks::OnMainLineTaskGetAward(mClaiming, state->id, true);
  } else if (task->guideButton) {
    SoundReplace::PlayUISound("点击前往");
    UICommon::ShowQuickUI({task->guideButton});
  }
}
