#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_TASK_VEHICLE_STUDY.h"
#include "rules/garage/VehicleStudy.h"

#include <map>
#include <utility>
#include <vector>

// The study progress of the player's converted vehicles, and today's tasks. Only the server's messages change it
// (StudyMessages.cpp).
struct VehicleStudyModuleManager : LoginDatas<VehicleStudyModuleManager> {
  using Study = VehicleStudy::Record;
  using Task = PROTO_TASK_VEHICLE_STUDY::TTask;

  Study GetVehicleStudyData(std::uint32_t vehicle) const;  // empty if it wasn't requested
  void AddVehicleStudyData(const Study& study) { mDicServerVehicleStudy[study.vehicle_std_id] = study; }
  void BeginLogin() { mDicServerVehicleStudy.clear(); }
  void DeleteVehicleStudyData(std::uint32_t vehicle) { mDicServerVehicleStudy.erase(vehicle); }

  std::map<std::uint32_t, std::vector<Task>> VsTasks;  // by vehicle, as far as the server has sent them
  // A task is finished, and its reward can be claimed. At midnight the server mails what wasn't claimed.
  bool HasTaskReward(std::uint32_t vehicle) const;
  // Doesn't say whose tasks it counts: those that were requested or sent last.
  PROTO_TASK_VEHICLE_STUDY::TSM_TASK_OTHER_INFO VsTaskInfo;
  std::uint32_t VsTaskVehicle = 0;
  void Expect(std::uint32_t vehicle) {
    if (std::exchange(VsTaskVehicle, vehicle) != vehicle) VsTaskInfo.total_count = 0;
  }
  std::int64_t VsTaskNextRefreshTime = 0;  // Unix time

private:
  std::map<std::uint32_t, Study> mDicServerVehicleStudy;
};

// For screens that show studies.
struct VehicleStudyEvents : RunDatas<VehicleStudyEvents> {
  VoidFunctionCallback OnStudyChanged, OnTasksChanged;
};
