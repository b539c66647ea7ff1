#include "activities/tasks/MainLineTaskTips.h"

#include "activities/tasks/MainLineTasks.h"
#include "base/Format.h"
#include "lobby/CustomParams.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "resources/GamePathHelper.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

using Status = MainLineTasks::Status;

namespace {

constexpr std::uint32_t kSwitch = 12;  // with which the server can do without them

// "2/3", of its last condition.
std::string Progress(const StdTaskMain& task, const PROTO_TASKMAINLINE::stMainTask& state) {
  std::string text;
  const int conditions[] = {task.completeID1, task.completeID2, task.completeID3};
  for (std::size_t i = 0; i < std::size(conditions) && conditions[i]; ++i) {
    const StdTaskComplete* row = GetMetaData<StdTaskComplete>(conditions[i]);
    if (!row) continue;
    const bool told = i < state.progress.size() && state.progress[i].conditionid == std::uint32_t(conditions[i]);
    text =
        Format("{0}/{1}", std::min(told ? int(state.progress[i].progressval) : 0, row->ConditionP1), row->ConditionP1);
  }
  return text;
}

}  // namespace

void MainLineTaskTips::LoadResource() { need("BG").click(this, &MainLineTaskTips::OnClickMainLineTask); }

void MainLineTaskTips::ShowUI(const Param& param) {
  Listen(MainLineTasks::Ins().OnReceiveMainLineData, &MainLineTaskTips::ReloadDatas);
  Screen::ShowUI(param);
  WaitForGuide();
}
// Until then the guide tells him what to do.
void MainLineTaskTips::WaitForGuide() {
  if (FunctionGuideSubsystem::IsFunctionGuideFinish())
    ReloadDatas();
  else
    After(1, [this] { WaitForGuide(); });
}

void MainLineTaskTips::ReloadDatas() {
  const auto* state = MainLineTasks::Ins().Now();
  const bool shown = state && CustomParams::Ins().Allows(kSwitch) && FunctionGuideSubsystem::IsFunctionGuideFinish();
  const StdTaskMain* task = shown ? GetMetaData<StdTaskMain>(state->taskstdid) : nullptr;
  ActiveRoot(task);
  if (!task) return;
  const bool done = Status(state->status) == Status::Done;
  UpdateLabel("TaskDesLab", L(task->describe));
  UpdateLabel("TaskTips", done ? L("ID_Receive") : Progress(*task, *state));
  UpdateActive("Done", done);
  const auto rewards = ReadPairs(*task, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId);
  UpdateActive("Reward", !rewards.empty());
  if (rewards.empty()) return;
  UpdateTexture("RewardIcon", GamePathHelper::GetIconPath(GetMetaData<StdItem>(rewards[0].id)->item_icon));
  UpdateLabel("RewardCount", std::to_string(rewards[0].count));
}

void MainLineTaskTips::OnClickMainLineTask() {
  const auto* state = MainLineTasks::Ins().Now();
  const StdTaskMain* task = state ? GetMetaData<StdTaskMain>(state->taskstdid) : nullptr;
  if (!task) return;
  if (Status(state->status) == Status::Done) {
    SoundReplace::PlayUISound("点击领取");
    MainLineTasks::OnMainLineTaskGetAward(state->taskstdid);
  } else if (task->guideButton) {
    SoundReplace::PlayUISound("点击前往");
    UICommon::ShowQuickUI({task->guideButton});
  }
}
