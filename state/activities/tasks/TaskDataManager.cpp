/*
 * Combines the server's last progress record with the StdTaskRate rows to tell how many points the
 * player has and which boxes they open. The message handler stores the record, and the boxes are
 * built anew on each call, so changes to them don't last.
 */
#include "state/activities/tasks/TaskDataManager.h"

#include "state/economy/RewardBox.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

std::uint32_t TaskDataManager::CurrentActiveValue(ProgressType type) const {
  return type == ProgressType::E_Week    ? TaskDailyProgressRewardData.weekly_progress
         : type == ProgressType::E_Daily ? TaskDailyProgressRewardData.daily_progress
                                         : 0;
}

std::vector<RewardBox> TaskDataManager::BoxesOf(ProgressType type) const {
  // A type other than the week reads the daily list of claimed boxes.
  const auto& claimed = type == ProgressType::E_Week ? TaskDailyProgressRewardData.weekly_rewards
                                                     : TaskDailyProgressRewardData.daily_rewards;
  std::vector<RewardBox> boxes;
  for (const StdTaskRate& row : GetMetaDataMap<StdTaskRate>()) {
    if (ProgressType(row.RateType) != type) continue;
    RewardBox& box =
        boxes.emplace_back(RewardBox{.id = std::uint32_t(row.protoID),
                                     .needs = row.RateCount,
                                     .rewards = ReadPairs(row, "Reward{}", "Num{}", PairRule::SkipEmptyIds),
                                     .claimed = std::ranges::count(claimed, std::uint32_t(row.protoID)) > 0});
    // An empty column leaves the value that the RewardBox already has.
    if (!row.icon.empty()) box.icon = row.icon;
    if (!row.iconBg.empty()) box.ground = row.iconBg;
    if (!row.iconGetBg.empty()) box.openGround = row.iconGetBg;
  }
  return boxes;
}

bool TaskDataManager::IsHaveCanGetBox() const {
  // Boxes and points must be of the same period, as day and week are counted apart.
  const auto waits = [this](ProgressType type) { return RewardBox::Waits(BoxesOf(type), CurrentActiveValue(type)); };
  return waits(ProgressType::E_Daily) || waits(ProgressType::E_Week);
}
