/*
 * Derives the state of promotions from the task log and the promotion tables: which tasks of a
 * step are open, how far they are, and whether a vehicle can be or has been promoted. The rules in
 * Promotions learn through Rewarded which tasks have been claimed. No result is stored, so each
 * one follows the log.
 */
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"

#include "base/Format.h"
#include "state/activities/tasks/TaskSum.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

Promotions::Rewarded VehicleRDPromotionDataManager::Rewarded() const {
  // The function keeps a pointer to this object and reads the log when it is called, so it must
  // not outlive the object.
  return [this](int task) { return tasks.StatusOf(std::uint32_t(task)) == kTaskClaimed; };
}

std::string VehicleRDPromotionDataManager::NameOf(const StdVechilePromotieTask& task) {
  return Format("{0}. {1}", task.sequence, L(task.taskname));
}

// Of several conditions the player sees the sum.
static void ShowSum(TaskData& task, const TaskLog::Entry* entry) {
  // With one condition or none, the numbers that Fill has set remain.
  if (!entry || entry->conditions.size() < 2) return;
  task.reached = task.needed = 0;
  task.unit = 1;
  for (const TaskLog::Condition& one : entry->conditions)
    if (TaskData goal; SetGoal(goal, one.id))
      AddCondition(task, std::min(one.reached, goal.needed), goal.needed, goal.unit);
}

std::vector<TaskData> VehicleRDPromotionDataManager::TasksOf(const StdVechilePromote& step) const {
  std::vector<TaskData> open;
  for (const auto* task : Promotions::TasksOf(step))
    if (Promotions::IsOpen(*task, Rewarded())) {
      open.push_back(tasks.Fill({.id = std::uint32_t(task->id),
                                 .name = NameOf(*task),
                                 .text = L(task->Taskdescription),
                                 .rewards = ReadPairs(*task, "item{}", "number{}", PairRule::SkipEmptyIds)},
                                task->task));  // new vehicles have no progress yet
      ShowSum(open.back(), tasks.Find(open.back().id));
      // This has to come after ShowSum, which would otherwise set needed again.
      if (!task->iscount) open.back().needed = 0;  // no progress is shown
    }
  return open;
}

// ---- state of a vehicle

EPromotionState VehicleRDPromotionDataManager::VehiclePromotionState(const AVehicle& vehicle) const {
  // A vehicle that isn't owned, or has no step or no last task, is E_Normal. Otherwise the last
  // task alone decides: until it is claimed the state is E_CanPromotion, even if the promotion
  // can't start yet.
  const auto* step = Promotions::StepOf(vehicle.Id());
  const auto* last = step ? Promotions::LastOf(*step) : nullptr;
  if (!vehicle.IsOwn() || !last) return EPromotionState::E_Normal;
  return Rewarded()(last->id) ? EPromotionState::E_Promoted : EPromotionState::E_CanPromotion;
}

bool VehicleRDPromotionDataManager::VehicleCanStartPromote(const AVehicle& vehicle) const {
  const auto* step = Promotions::StepOf(vehicle.Id());
  return step && vehicle.IsOwn() && Promotions::IsDue(*step, Rewarded());
}

bool VehicleRDPromotionDataManager::HasTaskReward(const AVehicle& vehicle) const {
  const auto* step = Promotions::StepOf(vehicle.Id());
  return step && vehicle.IsOwn() &&
         std::ranges::count(TasksOf(*step), std::uint32_t(kTaskWaits), &TaskData::status) > 0;
}

bool VehicleRDPromotionDataManager::ShowPromoteRed(const AVehicle& vehicle) const {
  return VehicleCanStartPromote(vehicle) || HasTaskReward(vehicle);
}
