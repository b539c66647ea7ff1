#include "widgets/tasks/TaskSubUI.h"

#include <algorithm>

namespace {

const TaskData* FindTask(const std::vector<TaskData>& tasks, std::uint32_t id) {
  const auto found = std::ranges::find(tasks, id, &TaskData::id);
  return found == tasks.end() ? nullptr : &*found;
}

// A row slides out if the new list has no equal one, so a claimed task must differ from its next run.
struct Row : TaskData {
  int claims = 0;
  friend bool operator==(const Row& one, const Row& other) { return one.id == other.id && one.claims == other.claims; }
};

}  // namespace

void TaskSubUI::Sort(std::vector<TaskData>& tasks) {
  std::ranges::stable_sort(tasks, {}, [](const TaskData& task) {
    return task.status == kTaskClaimed ? 3 : !task.locked.empty() ? 2 : task.status == kTaskWaits ? 0 : 1;
  });
}

void TaskSubUI::Show(std::vector<TaskData> tasks) {
  Sort(tasks);
  const bool same =
      tasks.empty() || std::ranges::any_of(mShown, [&](const TaskData& task) { return FindTask(tasks, task.id); });
  const std::vector<TaskData> before = std::exchange(mShown, tasks);
  mList.OnNew([this](TaskItemBase& cell) {
    cell.OnClaim = {*this, [this](std::uint32_t task) { OnClaim(task); }};
    cell.OnMore = {*this, [this](std::uint32_t task) { OnMore(task); }};
    wait.Holds(cell.ClaimButton());
  });
  // Whether the player has just claimed this task.
  const auto claimed = [this](const TaskData& old) {
    const TaskData* now = FindTask(mShown, old.id);
    return old.status == kTaskWaits && (!now || now->status == kTaskClaimed);
  };
  if (same) {
    mList.Each([&](TaskItemBase& cell, int index) {
      if (std::size_t(index) < before.size() && claimed(before[std::size_t(index)])) cell.FlyRewards(points);
    });
    for (const TaskData& old : before) mClaims[old.id] += claimed(old);
  }
  std::vector<Row> rows;
  for (TaskData& task : tasks) {
    const int claims = mClaims[task.id];
    rows.push_back({std::move(task), claims});
  }
  const auto fill = [](TaskItemBase& cell, const Row& row) { cell.ReloadDatas(row); };
  if (same)
    mList.Renew(std::move(rows), fill);
  else
    mList.Show(std::move(rows), fill);
}
