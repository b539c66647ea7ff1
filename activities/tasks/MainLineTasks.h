#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TASKMAINLINE.h"

#include <vector>

// The tasks that lead a player through the game, one after the other: rows of StdTaskMain.
struct MainLineTasks : LoginDatas<MainLineTasks> {
  enum class Status { Runs, Done, Rewarded };  // stMainTask::status

  std::vector<PROTO_TASKMAINLINE::stMainTask> list;  // the first one is the player's
  VoidFunctionCallback OnReceiveMainLineData;

  const PROTO_TASKMAINLINE::stMainTask* Now() const {  // null when he has had them all
    return list.empty() || Status(list.front().status) == Status::Rewarded ? nullptr : &list.front();
  }
  static void OnMainLineTaskGetAward(std::uint32_t taskID);
};
