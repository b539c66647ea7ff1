#pragma once

#include "rules/activities/TaskStatus.h"
#include "tables/helpers.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A task as lists show it, whatever its table is. What a row lacks stays empty and takes no room.
struct TaskData {
  std::uint32_t id = 0;
  std::string name = {}, text = {};
  std::string icon = {};                 // a sprite
  std::uint32_t status = kTaskRuns;      // TaskStatus
  std::int64_t reached = 0, needed = 0;  // progress, such as 3 of 8; TaskLog::Fill sets these, and the status
  std::int64_t unit = 1;                 // how much of them is shown as 1: paid money is counted in cents
  std::int64_t points = 0;               // for a bar of rewards
  std::vector<ItemCount> rewards = {};
  std::int32_t jump = 0;    // the QuickUIType where it is done; 0: nowhere
  std::string locked = {};  // what opens it, as long as it isn't open
  bool more = false;        // a tap shows details: TaskItemBase::OnMore
};

// What a task's name leaves open, such as which battles have flags: the text `describe`, or else "…_About" of the same
// id. Empty if the name says everything.
std::string TaskExplanation(std::string_view nameId, std::string_view describe = {});

// "3/8", for money "2.5/10", and "12.5K/150K" where all digits would need too much room. Empty if nothing is counted.
std::string ProgressText(const TaskData& task);
