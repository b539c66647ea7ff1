// Server messages about studied vehicles.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/garage/study/VehicleStudyModuleManager.h"

#include <algorithm>
#include <functional>

// Maps each server message about studies and their tasks to a handler that writes it into
// VehicleStudyModuleManager. Handlers that change data raise the matching event last, so that
// screens read the new state; the two for errors only show the refusal. Task lists and their
// deadline arrive in separate messages, and both are needed before HasTaskReward can be true.
std::span<const StageMessage> StudyMessages() {
  namespace study = PROTO_VEHICLE_STUDY;
  namespace task = PROTO_TASK_VEHICLE_STUDY;
  using PROTO_CMD_TYPE::CMD_TYPE_TASK_VEHICLE_STUDY;
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE_STUDY;
  // Static, because the returned span points into it.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_VEHICLE_STUDY, study::SM_STUDY_INFO,
       [](const study::TSM_STUDY_INFO& all) {
         // Adds or replaces one record at a time; records that the message doesn't mention stay.
         for (const auto& study : all.info_list) VehicleStudyModuleManager::Ins().AddVehicleStudyData(study);
         VehicleStudyEvents::Ins().OnStudyChanged();
       }},
      {CMD_TYPE_VEHICLE_STUDY, study::SM_STUDY_UPDATE,
       [](const study::TSM_STUDY_UPDATE& update) {
         VehicleStudyModuleManager::Ins().AddVehicleStudyData(*update.info);
         VehicleStudyEvents::Ins().OnStudyChanged();
       }},
      {CMD_TYPE_VEHICLE_STUDY, study::SM_STUDY_DELETE,
       [](const study::TSM_STUDY_DELETE& gone) {
         VehicleStudyModuleManager::Ins().DeleteVehicleStudyData(gone.vehicle_std_id);
         VehicleStudyEvents::Ins().OnStudyChanged();
       }},
      {CMD_TYPE_VEHICLE_STUDY, study::SM_SEND_ERROR,
       [](const study::TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_TASK_VEHICLE_STUDY, task::SM_TASK_INFO,
       [](const task::TSM_TASK_INFO& list) {
         // The deadline itself already counts as over, as in HasTaskReward: with a deadline of
         // 1000, the lists are cleared at 1000 but not at 999.
         VehicleStudyModuleManager& store = VehicleStudyModuleManager::Ins();
         // Otherwise the finished tasks of other vehicles would come back with the new day's time.
         if (GlobalDatas::Datas().CurServerTime() >= store.VsTaskNextRefreshTime) store.VsTasks.clear();
         // If the list is for another vehicle than the last one, this resets the total until new
         // counts arrive.
         store.Expect(list.vehicle_std_id);
         auto& tasks = store.VsTasks[list.vehicle_std_id];
         tasks = list.task_list;
         std::ranges::sort(tasks, std::greater(), &task::TTask::task_index);
         VehicleStudyEvents::Ins().OnTasksChanged();
       }},
      {CMD_TYPE_TASK_VEHICLE_STUDY, task::SM_TASK_UPDATE,
       [](const task::TSM_TASK_UPDATE& update) {
         // Replaces only tasks that are already listed. For an unknown vehicle, [] adds an empty
         // list, which HasTaskReward treats as no reward.
         for (task::TTask& known : VehicleStudyModuleManager::Ins().VsTasks[update.vehicle_std_id])
           if (known.task_id == update.task_list->task_id) known = *update.task_list;
         VehicleStudyEvents::Ins().OnTasksChanged();
       }},
      {CMD_TYPE_TASK_VEHICLE_STUDY, task::SM_TASK_OTHER_INFO,
       [](const task::TSM_TASK_OTHER_INFO& info) {
         VehicleStudyModuleManager::Ins().VsTaskInfo = info;
         // The message has the seconds that remain. Stored as a point in time, they can be
         // compared with the server's clock later: 60 seconds left at 1000 give 1060.
         VehicleStudyModuleManager::Ins().VsTaskNextRefreshTime =
             GlobalDatas::Datas().CurServerTime() + info.refresh_left_second;
         VehicleStudyEvents::Ins().OnTasksChanged();
       }},
      {CMD_TYPE_TASK_VEHICLE_STUDY, task::SM_SEND_ERROR,
       [](const task::TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
