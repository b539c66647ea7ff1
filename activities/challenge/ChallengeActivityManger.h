/*
 * Keeps the peak challenge as the server last sent it: its times, its tasks and the accepted one.
 * Take replaces these fields together, so a pointer from CurChallengeTask must not be kept beyond
 * the next Take.
 */
#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// The peak challenge.
struct ChallengeActivityManger : LoginDatas<ChallengeActivityManger> {
  std::int64_t BeginTime = 0, RewardTime = 0, EndTIme = 0;  // Unix seconds

  bool IsOpen() const {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    // The start is excluded and the later end included: with 100, 500 and 400 it is open from 101
    // to 500.
    return now > BeginTime && now <= std::max(RewardTime, EndTIme);
  }

  std::uint32_t CountLimitStdVehicleID = 0;  // the vehicle in which its tasks must be done
  std::uint32_t CurrentTaskID = 0;
  std::vector<PROTO_PEAK_CHALLENGE::TTask> AllTaskList;
  const PROTO_PEAK_CHALLENGE::TTask* CurChallengeTask() const {  // null: none
    const auto found = std::ranges::find(AllTaskList, CurrentTaskID, &PROTO_PEAK_CHALLENGE::TTask::TaskID);
    return found == AllTaskList.end() ? nullptr : &*found;
  }

  void Take(const PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO& info) {
    BeginTime = std::int64_t(info.BeginTime), RewardTime = std::int64_t(info.RewardTime),
    EndTIme = std::int64_t(info.EndTIme);
    CountLimitStdVehicleID = info.CountLimitVehicleID;
    CurrentTaskID = info.CurrentTaskID;
    AllTaskList.assign(info.TaskList.begin(), info.TaskList.end());
  }
};
