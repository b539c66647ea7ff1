/*
 * Fills two lists of three task lines, one for the current challenge task and one for the tasks of
 * the day, and adds what the player achieves in this battle to the progress that each line started
 * with. Bind fills the lists and subscribes to the battle statistics; each such event recounts the
 * lines, and an advance keeps the panel visible for some seconds. Update decides in every frame
 * whether the panel shows, slides it aside for the chat and refills the daily lines when their ids
 * change. If Bind returns early, tasksOfTheDay_ stays empty, which keeps Update from filling any
 * lines.
 */
#include "battle/hud/combat/OwnTasksUI.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/modes/ArenaChatUI.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/setting/GameSetting.h"
#include "core/state/ArenaMatch.h"
#include "rules/activities/TaskConditions.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/challenge/TaskChallenges.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/enums.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <map>

// ---- TaskItem: one line

void OwnTasksUI::TaskItem::InitText(std::uint32_t conditionId, std::uint32_t progress, const std::string& text) {
  UISetters::UpdateActive(gameObj_, true);
  UISetters::UpdateLabel(gameObj_, "Text", text);
  taskComplete_ = GetMetaData<StdTaskComplete>(conditionId);
  const bool counted = taskComplete_ && TaskConditions::IsSeenInBattle(*taskComplete_);
  // Such a line shows its text alone. The null taskComplete_ makes UpdateText skip it from then
  // on.
  if (!counted) {
    UISetters::UpdateLabel(gameObj_, "ProgressText", "");
    taskComplete_ = nullptr;
    return;
  }
  // Some must be done in one battle: then only this one counts, unless an earlier one was enough.
  const bool counts =
      taskComplete_->superposition || std::int64_t(progress) >= std::int64_t(taskComplete_->ConditionP1);
  // If 5 are needed in one battle, an earlier 3 starts at 0, while an earlier 5 stays at 5 and
  // shows as done. With superposition the 3 would be kept.
  base_ = counts ? progress : 0;
  progress_ = base_;
  Show(base_);
}

bool OwnTasksUI::TaskItem::UpdateText() {
  if (!taskComplete_) return false;
  // Sums up anew from base_ on each call, so repeated calls don't count a statistic twice.
  std::uint64_t progress = base_;
  for (const auto& [id, stat] : ArenaRoster::Ins().OwnStats)
    if (TaskConditions::Counts(*taskComplete_, id)) progress += stat.value;
  Show(progress);
  const auto needed = std::uint64_t(taskComplete_->ConditionP1);
  // Both sides are capped, so only an advance that the line can show is news. With 5 needed, going
  // from 4 to 7 compares 4 with 5 and is true; going on to 9 compares 5 with 5 and is false.
  return std::min(std::exchange(progress_, progress), needed) < std::min(progress, needed);
}

// Needs taskComplete_, so it may be called only for a counted condition.
void OwnTasksUI::TaskItem::Show(std::uint64_t progress) {
  constexpr engine::Color kDone{0.35f, 1, 0.35f, 1}, kOpen{1, 1, 1, 1};
  const auto needed = std::uint64_t(taskComplete_->ConditionP1);
  const bool done = progress >= needed;
  const auto label = [this](const char* name) { return UIBinding::GetUIComponet<engine::Label>(gameObj_, name); };
  UISetters::UpdateLabel(label("ProgressText"), Format("{0}/{1}", std::min(progress, needed), needed),
                         done ? kDone : kOpen);
  if (const auto text = label("Text")) text->color = done ? kDone : kOpen;
  UISetters::UpdateActive(UIBinding::GetUIGameObject(gameObj_, "Image"), done);
}

// ---- OwnTasksUI

void OwnTasksUI::Bind() {
  need("Tasks", tasks_);
  PlaceForFingers(tasks_, engine::Side::TopRight, {22, 272});  // between the vehicle's state and the abilities
  // Battles in custom rooms don't count. In the tower only the peak event's task does.
  const bool tower = HudMode::CurrentMode() == EBattleMode::EBattleModeClimbingTower;
  if ((!HudMode::Current().tasks && !tower) || ArenaMatch::Ins().MatchMode == EMatchMode::EMatchModeCustom) return;
  for (std::size_t i = 0; i < taskItemList_.size(); ++i) {
    taskItemList_[i] = TaskItem(GetUIGameObject(mRoot, "condition" + std::to_string(i + 1)));
    taskItemListChallenge_[i] = TaskItem(GetUIGameObject(mRoot, "condition" + std::to_string(i + 1) + "Challenge"));
  }
  UpdateActive(GetUIGameObject(mRoot, "TaskOffset"), InitChallengeTaskInBattle());
  // This ends with a Count over both lists, so the challenge lines must have been filled before.
  ShowTasksOfTheDay();
  BattleEvents::Ins().stats += {*this, [this](std::span<const PROTO_ARENA_LOGIC::TStat>) { Count(); }};
}

void OwnTasksUI::Count() {
  constexpr float kNews = 4;  // s
  // The longer time wins: news with 6 s left changes nothing, with 1 s left it extends the time to
  // 4 s.
  for (Items* items : {&taskItemList_, &taskItemListChallenge_})
    for (TaskItem& item : *items)
      if (item.UpdateText()) read_ = std::max(read_, kNews);
}

bool OwnTasksUI::InitChallengeTaskInBattle() {
  const ArenaMatch& match = ArenaMatch::Ins();
  const ChallengeActivityManger& challenge = ChallengeActivityManger::Ins();
  const auto* task = challenge.CurChallengeTask();
  if (!task || match.NoFule || match.ArenaMyselfPLayer.stdVehidleID != challenge.CountLimitStdVehicleID) return false;
  // The texts are read with the index of Progress, so there must be one for each of its entries.
  const std::vector<std::string> texts = ChallengeActivityManger::ConditionsOf(*task);
  std::size_t row = 0;
  for (std::size_t i = 0; i < task->Progress.size(); ++i) {
    const auto& condition = task->Progress[i];
    const bool shown = condition.Show == 2 || condition.Show == 3;
    if (!shown || row >= taskItemList_.size()) continue;
    if (const std::string text = ChallengeActivityManger::InBattle(texts[i]); !text.empty())
      taskItemList_[row].InitText(condition.ConditionID, condition.Progress, text);
    // Hidden conditions take no line. With Show values of 1, 2 and 3, the second and third
    // condition go to the first two lines.
    ++row;
  }
  return row > 0;
}

void OwnTasksUI::ShowTasksOfTheDay() {
  const auto& tasks = TaskChallenges::Ins().tasks;
  tasksOfTheDay_.clear();
  for (const auto& task : tasks) tasksOfTheDay_.push_back(task.taskstdid);
  // InitText sets the lines back to their progress before the battle, so the Count has to come
  // after it.
  UpdateActive(GetUIGameObject(mRoot, "TaskOffsetChallenge"), InitTaskChallengeInBattle());
  Count();  // what the player has already done
}

bool OwnTasksUI::InitTaskChallengeInBattle() {
  const GlobalDatas& player = GlobalDatas::Datas();
  if (!FunctionUnlockManager::FunctionSatisfyUnlockLevel(int(FunctionType::TaskChallenge), player.Militaryrank()) ||
      player.IsLookBattle || GameSetting::EnableBattleCloseTaskChallenge() || ArenaMatch::Ins().NoFule ||
      !HudMode::Current().tasks)
    return false;
  bool open = false;
  const auto& tasks = TaskChallenges::Ins().tasks;
  for (std::size_t i = 0; i < tasks.size(); ++i) {
    if (tasks[i].status == TaskChallenges::Rewarded) continue;
    // Any task that isn't rewarded yet keeps the block visible, even one that has no table row or
    // no line left.
    open = true;
    const auto* row = GetMetaData<StdTaskChallenge>(tasks[i].taskstdid);
    if (!row || i >= taskItemListChallenge_.size()) continue;
    const auto id = std::uint32_t(row->completeID1);
    const auto known = std::ranges::find(tasks[i].progress, id, &PROTO_TASKCHALLENGE::stProgress::conditionid);
    // The line has the index of the task, so a rewarded task doesn't move the others up. A
    // condition without a progress entry starts at 0.
    taskItemListChallenge_[i].InitText(id, known == tasks[i].progress.end() ? 0 : known->progressval, L(row->describe));
  }
  return open;
}

// Moves the tasks aside while the player types in the chat. At midnight new tasks replace them; the whole battle counts
// for these.
void OwnTasksUI::Update(float seconds) {
  // Compares only the ids, in order; a change of progress or status doesn't refill the lines.
  // While the new list is empty, the old lines stay.
  const auto& tasks = TaskChallenges::Ins().tasks;
  if (!tasksOfTheDay_.empty() && !tasks.empty() &&
      !std::ranges::equal(tasks, tasksOfTheDay_, {}, &PROTO_TASKCHALLENGE::stTask::taskstdid))
    ShowTasksOfTheDay();
  // With touch controls the rules need this place until the battle begins.
  const GameArenaManager* arena = GameArenaManager::Manager();
  constexpr float kAway = 500, kSpeed = 2000, kWidth = 268;  // units; units per second
  constexpr float kFirst = 8;                                // s in which they can be read after the start
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const bool fights = arena && arena->IsGameReady();
  // Stays at the full time until the arena is ready, then runs down. It may fall below zero, as
  // only its sign matters.
  read_ = fights ? read_ - seconds : kFirst;
  UpdateActive(tasks_, (read_ > 0 || (own && own->IsDie())) &&
                           (!PlayedByFingers::Now() || (arena && arena->IsGameStart())) &&
                           MapView::Ins().LeavesRoom(*mRoot, kWidth));
  const auto chat = Hud<ArenaChatUI>();
  const float wanted = chat && chat->IsChatInputing() ? kAway : 0;
  if (!tasks_) return;
  // aside_ is the part of the current position that comes from this shift. Once the layout has
  // reset the position, keeping the old value would make the way back overshoot.
  if (tasks_->LocalPosition() != place_) aside_ = 0;  // the layout has put them back, as for another window
  // Limits the move per frame: at 0.02 s it is at most 40 units, and the whole 500 take a quarter
  // of a second.
  const float step = std::clamp(wanted - aside_, -kSpeed * seconds, kSpeed * seconds);
  aside_ += step;
  tasks_->SetLocalPosition(tasks_->LocalPosition() + engine::Vec3{step, 0, 0});
  // Read back after the move, so that a difference in the next frame means that something else has
  // moved the node.
  place_ = tasks_->LocalPosition();
}
