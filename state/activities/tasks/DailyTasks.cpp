#include "state/activities/tasks/DailyTasks.h"

#include "core/state/GlobalDatas.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

std::vector<const StdTaskDaily*> DailyTasks::Shown() const {
  constexpr int kHidden = 11;  // taskType
  const std::uint32_t rank = GlobalDatas::Datas().Militaryrank(), vip = VipDatas::Ins().GetVipLv();
  std::vector<const StdTaskDaily*> shown;
  for (const TaskLog::Entry& entry : daily.All()) {
    const auto* row = GetMetaData<StdTaskDaily>(entry.id);
    if (row && rank >= std::uint32_t(row->needLv) && vip >= std::uint32_t(row->needVip) && row->taskType != kHidden)
      shown.push_back(row);
  }
  std::ranges::stable_sort(shown, {}, &StdTaskDaily::Sort);
  return shown;
}

bool DailyTasks::IsHaveTaskDailyReward() const {
  return GuideDatas::IsFinished() && std::ranges::any_of(Shown(), [this](const StdTaskDaily* row) {
           return daily.StatusOf(std::uint32_t(row->protoID)) == kTaskWaits;
         });
}
