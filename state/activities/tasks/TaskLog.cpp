/*
 * Holds the task records of one feature and turns them into rows for display. Single and merged
 * records enter through Put; Fill joins a record with the goals that SetGoal reads from
 * StdTaskComplete. The functions here don't call `changed`, which the templates in the header do
 * after storing, so a caller of Remove must announce the change itself.
 */
#include "state/activities/tasks/TaskLog.h"

#include "base/MergeBy.h"
#include "rules/activities/TaskConditions.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

// The pointer is good only until the log changes, as the vector may move or drop its elements.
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
  if (same == entries_.end()) return void(entries_.push_back(std::move(entry)));
  same->status = entry.status;
  // This takes a record with an empty `progress` list; from a `progressval`, Read makes a
  // condition with id 0.
  if (entry.status == kTaskRuns && entry.conditions.empty())  // it has begun anew
    for (Condition& one : same->conditions) one.reached = 0;
  for (const Condition& one : entry.conditions) MergeBy(same->conditions, one, &Condition::id);
}

TaskData TaskLog::Fill(TaskData row, const std::vector<std::int32_t>& conditions) const {
  for (const std::int32_t condition : conditions)
    if (SetGoal(row, condition)) break;
  const Entry* entry = Find(row.id);
  if (!entry) return row;
  row.status = entry->status;
  std::vector<Condition> all = entry->conditions;
  const auto named = [&all](std::int32_t id) {
    return std::ranges::any_of(all, [id](const Condition& one) { return one.id == 0 || one.id == id; });
  };
  // A condition that the record leaves out is added with 0 reached, so that a running task doesn't
  // look finished.
  if (row.status == kTaskRuns)
    for (const std::int32_t condition : conditions)
      if (condition && !named(condition)) all.push_back({.id = condition});
  // With goals 5 and 3, and 5 and 0 reached, the first is met, the second ends the loop, and the
  // row shows 0/3. Id 0 keeps the goal that was set above.
  for (const Condition& one : all) {
    if (one.id && !SetGoal(row, one.id)) continue;
    row.reached = std::min(one.reached, row.needed);
    if (row.reached < row.needed) break;
  }
  return row;
}

bool SetGoal(TaskData& task, std::int32_t condition) {
  const auto* asked = GetMetaData<StdTaskComplete>(condition);
  if (!asked) return false;
  task.needed = asked->ConditionP1;
  task.unit = TaskConditions::UnitOf(asked->completeCondition);
  return true;
}
