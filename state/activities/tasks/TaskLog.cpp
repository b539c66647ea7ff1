#include "state/activities/tasks/TaskLog.h"

#include "rules/activities/TaskConditions.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

const TaskLog::Entry* TaskLog::Find(std::uint32_t id) const {
  const auto found = std::ranges::find(entries_, id, &Entry::id);
  return found == entries_.end() ? nullptr : &*found;
}

std::uint32_t TaskLog::StatusOf(std::uint32_t id) const {
  const Entry* entry = Find(id);
  return entry ? entry->status : kTaskRuns;
}

void TaskLog::Remove(std::uint32_t id) {
  std::erase_if(entries_, [id](const Entry& entry) { return entry.id == id; });
}

int TaskLog::CountWaiting() const {
  return int(std::ranges::count(entries_, std::uint32_t(kTaskWaits), &Entry::status));
}

void TaskLog::Put(Entry entry) {
  const auto same = std::ranges::find(entries_, entry.id, &Entry::id);
  if (same == entries_.end())
    entries_.push_back(std::move(entry));
  else if (entry.conditions.empty())
    same->status = entry.status;
  else
    *same = std::move(entry);
}

TaskData TaskLog::Fill(TaskData row) const {
  const Entry* entry = Find(row.id);
  if (!entry) return row;
  row.status = entry->status;
  for (const Condition& condition : entry->conditions) {
    const auto* asked = GetMetaData<StdTaskComplete>(condition.id);
    if (!condition.id) row.reached = std::min(condition.reached, row.needed);
    if (!asked) continue;
    const std::int64_t unit = TaskConditions::UnitOf(asked->completeCondition);
    row.needed = asked->ConditionP1 / unit;
    row.reached = std::min<std::int64_t>(condition.reached, asked->ConditionP1) / unit;
    if (row.reached < row.needed) break;
  }
  return row;
}

std::uint32_t GetTaskCompleteMaxValue(std::uint32_t taskComplete) {
  const auto* asked = GetMetaData<StdTaskComplete>(taskComplete);
  return asked ? std::uint32_t(asked->ConditionP1 / TaskConditions::UnitOf(asked->completeCondition)) : 0;
}
float GetTaskCompleteMaxValueFloat(std::uint32_t taskComplete) {
  const auto* asked = GetMetaData<StdTaskComplete>(taskComplete);
  return asked ? float(asked->ConditionP1) / float(TaskConditions::UnitOf(asked->completeCondition)) : 0;
}
