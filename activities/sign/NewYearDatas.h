#pragma once

#include "activities/tasks/TaskLog.h"
#include "core/state/LoginDatas.h"

// Presents around New Year: rows of StdTaskNewYear.
struct NewYearDatas : LoginDatas<NewYearDatas> {
  TaskLog tasks;
};
