/*
 * Looks up studies and finished tasks without adding entries to the maps.
 */
#include "state/garage/study/VehicleStudyModuleManager.h"

#include "core/state/GlobalDatas.h"

#include <algorithm>

VehicleStudyModuleManager::Study VehicleStudyModuleManager::GetVehicleStudyData(std::uint32_t vehicle) const {
  const auto found = mDicServerVehicleStudy.find(vehicle);
  return found == mDicServerVehicleStudy.end() ? Study{.vehicle_std_id = vehicle} : found->second;
}

bool VehicleStudyModuleManager::HasTaskReward(std::uint32_t vehicle) const {
  const auto tasks = VsTasks.find(vehicle);
  // Past the deadline, finished tasks no longer count, though they stay in VsTasks until the next
  // task list arrives. Before the first deadline is received it is 0, which gives false.
  return tasks != VsTasks.end() && GlobalDatas::Datas().CurServerTime() < VsTaskNextRefreshTime &&
         std::ranges::count(tasks->second, PROTO_TASK_VEHICLE_STUDY::EComplete, &Task::task_status) > 0;
}
