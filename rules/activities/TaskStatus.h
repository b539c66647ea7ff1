#pragma once

#include <cstdint>

// The `status` of a task, in every record that has one.
enum TaskStatus : std::uint32_t {
  kTaskRuns,
  kTaskWaits,  // it is done, and its reward can be claimed
  kTaskClaimed,
};
