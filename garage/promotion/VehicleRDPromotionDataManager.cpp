/*
 * Keeps the server's latest report on each promotion task and works out everything else from these
 * reports when asked, so no derived state can go stale. Promotions leads from a vehicle to its
 * step and from there to the tasks; PromotionTaskState then tells how far each one is. The
 * questions about a vehicle build on that and answer with no promotion for vehicles that the
 * player doesn't own.
 */
#include "garage/promotion/VehicleRDPromotionDataManager.h"

#include "base/Format.h"
#include "garage/vehicles/AVehicle.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using PROTO_TASKVECHILEPROMOTE::stTask;
using enum VehicleRDPromotionDataManager::TaskState;

void VehicleRDPromotionDataManager::ReplaceVehiclePromotionTask(const stTask& task) {
  // Keeps one entry per task ID, which the lookups below count on, since they stop at the first
  // match. A known task is overwritten in place.
  const auto same = std::ranges::find(VehiclePromotionTask, task.taskstdid, &stTask::taskstdid);
  if (same == VehiclePromotionTask.end())
    VehiclePromotionTask.push_back(task);
  else
    *same = task;
}

VehicleRDPromotionDataManager::TaskState VehicleRDPromotionDataManager::PromotionTaskState(int task) const {
  const auto told = std::ranges::find(VehiclePromotionTask, std::uint32_t(task), &stTask::taskstdid);
  // The status is cast directly, so 0, 1 and 2 must match the order of TaskState. A task that
  // wasn't reported, or has a higher status, counts as unfinished.
  return told == VehiclePromotionTask.end() || told->status > 2 ? E_UnFinished : TaskState(told->status);
}

std::string VehicleRDPromotionDataManager::ProgressOf(int task) const {
  const auto told = std::ranges::find(VehiclePromotionTask, std::uint32_t(task), &stTask::taskstdid);
  // Adds up the conditions of a task. One that wasn't reported has none and gives "0/0".
  std::int64_t done = 0, all = 0;
  if (told != VehiclePromotionTask.end())
    for (const auto& progress : told->progress) {
      const auto* condition = GetMetaData<StdTaskComplete>(progress.conditionid);
      done += progress.progressval;
      if (condition) all += condition->ConditionP1;
    }
  constexpr std::int64_t kLarge = 10000;
  // Targets of 12 and 33 with 12 done in total give "12/45"; 16000 of 50000 gives "32 %", with
  // fractions cut off. A total of 0 takes the first form, so there is no division by zero.
  return all < kLarge ? Format("{0}/{1}", done, all) : Format("{0} %", done * 100 / all);
}

Promotions::Rewarded VehicleRDPromotionDataManager::Rewarded() const {
  // Looks the state up at each call, so later reports count too. It holds a pointer to this object
  // and must not outlive it.
  return [this](int task) { return PromotionTaskState(task) == E_Received; };
}

std::vector<const StdVechilePromotieTask*> VehicleRDPromotionDataManager::PromotionTaskIDList(
    const StdVechilePromote& step) const {
  auto tasks = Promotions::TasksOf(step);
  // Tasks whose predecessors aren't rewarded yet drop out, so ShowPromoteRed doesn't react to them
  // either.
  std::erase_if(tasks, [this](const auto* task) { return !Promotions::IsOpen(*task, Rewarded()); });
  // The sort is stable: tasks in the same state keep the order that Promotions gives them.
  std::ranges::stable_sort(tasks, {}, [this](const auto* task) {
    const TaskState state = PromotionTaskState(task->id);
    return state == E_Finish ? 0 : state == E_UnFinished ? 1 : 2;
  });
  return tasks;
}

// ---- of a vehicle

EPromotionState VehicleRDPromotionDataManager::VehiclePromotionState(const AVehicle& vehicle) const {
  const auto* step = Promotions::StepOf(vehicle.Id());
  const auto* last = step ? Promotions::LastOf(*step) : nullptr;
  if (!vehicle.IsOwn() || !last) return EPromotionState::E_Normal;
  // The last task alone decides: once its reward is received, the vehicle counts as promoted,
  // whatever the other tasks say.
  return PromotionTaskState(last->id) == E_Received ? EPromotionState::E_Promoted : EPromotionState::E_CanPromotion;
}

bool VehicleRDPromotionDataManager::VehicleCanStartPromote(const AVehicle& vehicle) const {
  const auto* step = Promotions::StepOf(vehicle.Id());
  return step && vehicle.IsOwn() && Promotions::IsDue(*step, Rewarded());
}

bool VehicleRDPromotionDataManager::ShowPromoteRed(const AVehicle& vehicle) const {
  const auto* step = Promotions::StepOf(vehicle.Id());
  if (!step || !vehicle.IsOwn()) return false;
  // Red if the promotion itself can start, or if an open task has a reward waiting.
  return VehicleCanStartPromote(vehicle) || std::ranges::any_of(PromotionTaskIDList(*step), [this](const auto* task) {
           return PromotionTaskState(task->id) == E_Finish;
         });
}
