#pragma once

#include "core/state/LoginDatas.h"
#include "state/activities/tasks/TaskLog.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

// Presents around New Year: rows of StdTaskNewYear.
struct NewYearDatas : LoginDatas<NewYearDatas> {
  TaskLog tasks;

  // The id of the event that limits when they are available.
  static std::uint32_t Event() {
    for (const StdTaskNewYear& row : GetMetaDataMap<StdTaskNewYear>())  // one row names it
      if (row.ActivityID) return std::uint32_t(row.ActivityID);
    return 0;
  }
};
