#pragma once

#include "core/state/LoginDatas.h"
#include "state/activities/tasks/TaskLog.h"

class AnswerWait;

// The tasks that lead a player through the game, one after the other: rows of StdTaskMain. Every record of the server
// holds the player's own one; after the last one that stays, claimed.
struct MainLineTasks : LoginDatas<MainLineTasks> {
  TaskLog tasks;

  const TaskLog::Entry* Now() const {  // null when all have been claimed
    return tasks.All().empty() || tasks.All().front().status == kTaskClaimed ? nullptr : &tasks.All().front();
  }
  // isShow: show the reward in a window
  static void OnMainLineTaskGetAward(AnswerWait& wait, std::uint32_t taskID, bool isShow);
};
