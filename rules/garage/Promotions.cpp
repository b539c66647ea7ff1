/*
 * Answers questions about promotions by scanning whole tables on each call. A step leads to its
 * group, which gives the next step, and to its task set, which falls into ordinary tasks and the
 * one that promotes. The player's progress comes in only through the rewarded callback.
 */
#include "rules/garage/Promotions.h"

#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

namespace {

template <class Row, class Which> std::vector<const Row*> Find(const Which& which) {
  std::vector<const Row*> all;
  for (const Row& row : GetMetaDataMap<Row>())
    if (which(row)) all.push_back(&row);
  return all;
}

}  // namespace

const StdVechilePromote* Promotions::StepOf(int vehicle) {
  // If several rows name the vehicle, the first in the table counts.
  const auto steps = Find<StdVechilePromote>([=](const StdVechilePromote& row) { return row.vchicleid == vehicle; });
  return steps.empty() ? nullptr : steps.front();
}

std::vector<const StdVechilePromote*> Promotions::GroupOf(const StdVechilePromote& step) {
  auto steps = Find<StdVechilePromote>([&](const StdVechilePromote& row) {
    return row.grouping == step.grouping && GetMetaData<StdVehicle>(row.vchicleid);  // it may have been removed
  });
  std::ranges::sort(steps, {}, &StdVechilePromote::order);
  return steps;
}

const StdVechilePromote* Promotions::NextOf(const StdVechilePromote& step) {
  const auto steps = GroupOf(step);
  // Orders may have gaps, and steps of the same order are passed over: from order 2 in 1, 2, 2, 4
  // the next is 4.
  const auto next = std::ranges::find_if(steps, [&](const auto* row) { return row->order > step.order; });
  return next == steps.end() ? nullptr : *next;
}

std::vector<const StdVechilePromotieTask*> Promotions::TasksOf(const StdVechilePromote& step) {
  auto tasks = Find<StdVechilePromotieTask>(
      [&](const StdVechilePromotieTask& row) { return row.taskset == step.taskset && !row.promote; });
  std::ranges::sort(tasks, {}, &StdVechilePromotieTask::sequence);
  return tasks;
}

const StdVechilePromotieTask* Promotions::LastOf(const StdVechilePromote& step) {
  const auto last = Find<StdVechilePromotieTask>(
      [&](const StdVechilePromotieTask& row) { return row.taskset == step.taskset && row.promote; });
  return last.empty() ? nullptr : last.front();
}

bool Promotions::IsOpen(const StdVechilePromotieTask& task, const Rewarded& rewarded) {
  // Zero or less means that this place names no task.
  return std::ranges::all_of(std::initializer_list<int>{task.needTask1, task.needTask2, task.needTask3},
                             [&](int before) { return before <= 0 || rewarded(before); });
}

bool Promotions::IsDue(const StdVechilePromote& step, const Rewarded& rewarded) {
  const auto* last = LastOf(step);
  // Without a last task nothing is due. Without ordinary tasks the step is due until the last one
  // is rewarded, since all_of holds for an empty list.
  return last && !rewarded(last->id) &&
         std::ranges::all_of(TasksOf(step), [&](const StdVechilePromotieTask* task) { return rewarded(task->id); });
}
