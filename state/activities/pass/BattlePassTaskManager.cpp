#include "state/activities/pass/BattlePassTaskManager.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/util/TimeText.h"
#include "rules/activities/TaskConditions.h"
#include "state/activities/pass/BattlePassManager.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

struct ListedTask {
  int sort = 0;
  std::vector<std::int32_t> conditions;  // StdTaskComplete
  TaskData task;
};

// On the last day of this week of the season, which can begin on any day. The last one ends with the season's tasks.
std::int64_t LastDayOf(int week) {
  constexpr int kWeeks = 4, kDays = 7;
  constexpr std::int64_t kBefore = Clock::kDay / 2;
  const BattlePassManager& season = BattlePassManager::Of(PassKind::Battle);
  return (week < kWeeks ? season.BPstarTime + std::int64_t(week) * kDays * Clock::kDay : season.BPendTime) - kBefore;
}

// Pictures of the weeks' tasks, and of the others, are numbered separately.
std::string IconOf(int list, std::int32_t icon) {
  return Format(EBattlePassTaskType(list / 100) == EBattlePassTaskType::DDaily ? "task_type_1{0}" : "task_type_2{0}",
                icon);
}

// What the name leaves open, and whether the task ends with its week.
std::string AboutOf(const StdTaskBattlePass& row) {
  std::string about = TaskExplanation(row.taskName, row.describe);
  if (!row.Specialtask) return about;
  const std::string ends =
      Format(L("ID_Pass_ThisWeekOnly"), GameUtil::DateText(LastDayOf(row.BattlePassTaskType % 100)));
  return about.empty() ? ends : Format("{0} · {1}", ends, about);
}

// All tasks of the list: servers may leave out those that haven't begun.
std::vector<ListedTask> OfCareer(int list, bool honour) {
  std::vector<ListedTask> all;
  for (const StdRecordTask& row : GetMetaDataMap<StdRecordTask>()) {
    const auto type = row.BattlePassTaskType + 1;
    if (type * 100 + 1 != list) continue;
    const bool isLocked = EBattlePassTaskType(type) == EBattlePassTaskType::DDaily && !honour;
    all.push_back({.sort = int(row.ID),
                   .conditions = {row.Taskid},
                   .task = {.id = std::uint32_t(row.ID),
                            .name = L(row.taskName),
                            .text = TaskExplanation(row.taskName, row.describe),
                            .icon = IconOf(list, row.icon),
                            .points = row.BattlePassExp,
                            .rewards = ReadPairs(row, "Reward{}", "RewardNum{}", PairRule::SkipEmptyIds),
                            .locked = isLocked ? L("ID_Pass_ForHonour") : ""}});
  }
  return all;
}

// The tasks of the list that the server has sent. Other servers also send the tasks of later weeks, and special ones of
// earlier weeks.
std::vector<ListedTask> OfPass(const TaskLog& message, int list, int week) {
  std::vector<ListedTask> all;
  for (const StdTaskBattlePass& row : GetMetaDataMap<StdTaskBattlePass>())
    if (row.BattlePassTaskType == list && PassLevels::WeekOf(row) <= week && !PassLevels::IsOver(row, week) &&
        message.Find(std::uint32_t(row.protoID)))
      all.push_back({.sort = row.Sort,
                     .conditions = TaskConditions::Of(row),
                     .task = {.id = std::uint32_t(row.protoID),
                              .name = L(row.taskName),
                              .text = AboutOf(row),
                              .icon = IconOf(list, row.icon),
                              .points = row.BattlePassExp,
                              .jump = row.guideButton}});
  return all;
}

}  // namespace

std::vector<TaskData> BattlePassTaskManager::GetTaskList(PassKind kind, int list, bool honour) const {
  std::vector<ListedTask> all =
      kind == PassKind::Career ? OfCareer(list, honour) : OfPass(tasks, list, CurrentTaskWeek);
  std::ranges::stable_sort(all, {}, &ListedTask::sort);
  std::vector<TaskData> shown;
  for (ListedTask& one : all) shown.push_back(tasks.Fill(std::move(one.task), one.conditions));
  return shown;
}

bool BattlePassTaskManager::IsHaveReward(PassKind kind, int list, bool honour) const {
  return std::ranges::any_of(GetTaskList(kind, list, honour),
                             [](const TaskData& task) { return task.status == kTaskWaits && task.locked.empty(); });
}

bool BattlePassTaskManager::IsHaveRewardByType(PassKind kind, EBattlePassTaskType type, bool honour) const {
  if (!tasks.Waits()) return false;  // a shortcut, since red dots ask often
  constexpr int kMostTabs = 4;
  for (int tab = 1; tab <= kMostTabs; ++tab)
    if (IsHaveReward(kind, int(type) * 100 + tab, honour)) return true;
  return false;
}
