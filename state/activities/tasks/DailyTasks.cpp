/*
 * Keeps the daily task log in step with lists that may be partial, and works out from their ids
 * and arrival times when a new day has begun. `latest_` gathers the ids of the current group of
 * lists, `before_` those of earlier groups, and `earlier_` the old tasks whose reward still waits.
 * Refused drops such a task when its claim is turned down; Shown filters and sorts the log.
 */
#include "state/activities/tasks/DailyTasks.h"

#include "base/Clock.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

void DailyTasks::BeginLogin() {
  daily.Clear();
  latest_.clear();
  before_.clear();
  earlier_.clear();
}

void DailyTasks::Receive(const PROTO_TASKDAILY::TSM_TASKDAILY_LIST& message) {
  if (message.whole) {
    BeginLogin();
    return daily.Replace(message.task);
  }
  // Some servers first tell that yesterday's tasks are over.
  const auto isOver = [this](const PROTO_TASKDAILY::stTask& task) {
    return task.status == kTaskClaimed && (latest_.contains(task.taskstdid) || before_.contains(task.taskstdid));
  };
  if (!message.task.empty() && std::ranges::all_of(message.task, isOver)) return daily.Merge(message.task);
  constexpr double kTogether = 60;  // s; within this time, lists are parts of one
  const double now = Clock::Now();
  // The time runs from the previous list, not from the first of the group, so a long series of
  // parts stays together.
  if (now - std::exchange(listed_, now) > kTogether) before_.merge(std::exchange(latest_, {}));
  for (const auto& task : message.task) {
    latest_.insert(task.taskstdid);
    earlier_.erase(task.taskstdid);
  }
  // With 1, 2, 3 before, a part with 1, 4 is too short to decide. A further part with 5 makes
  // three ids, some of them new, so 2 and 3 are removed, or kept in `earlier_` if their reward
  // waits.
  if (!before_.empty() && latest_.size() >= before_.size() && !std::ranges::includes(before_, latest_)) {
    for (const std::uint32_t old : std::exchange(before_, {}))
      if (!latest_.contains(old)) daily.StatusOf(old) == kTaskWaits ? void(earlier_.insert(old)) : daily.Remove(old);
  }
  daily.Merge(message.task);
}

void DailyTasks::Refused() {
  if (!earlier_.erase(claimed)) return;
  daily.Remove(claimed);
  // Needed because Remove doesn't announce the change itself.
  daily.changed();
}

std::vector<const StdTaskDaily*> DailyTasks::Shown() const {
  constexpr int kHidden = 11;  // taskType
  const std::uint32_t rank = GlobalDatas::Datas().Militaryrank(), vip = VipDatas::Ins().GetVipLv();
  std::vector<const StdTaskDaily*> shown;
  for (const TaskLog::Entry& entry : daily.All()) {
    const auto* row = GetMetaData<StdTaskDaily>(entry.id);
    if (row && std::cmp_greater_equal(rank, row->needLv) && std::cmp_greater_equal(vip, row->needVip) &&
        row->taskType != kHidden)
      shown.push_back(row);
  }
  std::ranges::stable_sort(shown, {}, &StdTaskDaily::Sort);
  return shown;
}

bool DailyTasks::IsHaveTaskDailyReward() const {
  return GuideDatas::IsFinished() && std::ranges::any_of(Shown(), [this](const StdTaskDaily* row) {
           return daily.StatusOf(std::uint32_t(row->protoID)) == kTaskWaits;
         });
}
