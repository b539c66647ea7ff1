#pragma once

#include "core/state/LoginDatas.h"
#include "state/activities/tasks/TaskLog.h"

// Presents around New Year: rows of StdTaskNewYear.
struct NewYearDatas : LoginDatas<NewYearDatas> {
  TaskLog tasks;
};
