/*
 * Works out the state of the achievements from two records, the rewards taken and the progress by
 * condition. Open and Finished build on these to pick rows from the chains, and the red dot looks
 * for a waiting row among the open ones.
 */
#include "activities/tasks/Achievements.h"

#include "core/state/GlobalDatas.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

std::uint32_t Achievements::ReachedOf(std::uint32_t condition) const {
  const auto found = reached.find(condition);
  return found == reached.end() ? 0 : found->second;
}

TaskStatus Achievements::StateOf(const StdTaskAch& row) const {
  if (std::ranges::count(rewarded, std::uint32_t(row.protoID))) return kTaskClaimed;
  const auto asked = ReadPairs(row, "complete_id{}", "complete_data{}", PairRule::StopAtEmptyId);
  // Every condition must be met. A row without conditions passes too, and so waits for its reward
  // at once.
  const bool met = std::ranges::all_of(
      asked, [this](const ItemCount& one) { return std::int64_t(ReachedOf(std::uint32_t(one.id))) >= one.count; });
  return met ? kTaskWaits : kTaskRuns;
}

std::vector<const StdTaskAch*> Achievements::Open() const {
  std::vector<const StdTaskAch*> open;
  for (const StdTaskAch& row : GetMetaDataMap<StdTaskAch>()) {
    // Without a predecessor in the table, the row counts as the start of a chain.
    const StdTaskAch* before = row.needTask ? GetMetaData<StdTaskAch>(row.needTask) : nullptr;
    if (GlobalDatas::Datas().Militaryrank() >= std::uint32_t(row.needLv) && StateOf(row) != kTaskClaimed &&
        (!before || StateOf(*before) == kTaskClaimed))
      open.push_back(&row);
  }
  std::ranges::sort(open, {}, &StdTaskAch::protoID);
  return open;
}

std::vector<const StdTaskAch*> Achievements::Finished() const {
  std::vector<const StdTaskAch*> finished;
  for (const std::uint32_t id : rewarded)
    if (const auto* row = GetMetaData<StdTaskAch>(id)) {
      // Each row pushes out its predecessor, so rewards 1, 2, 3 of one chain leave only 3. This
      // relies on `rewarded` listing the predecessor first.
      std::erase_if(finished, [row](const StdTaskAch* before) { return before->protoID == row->needTask; });
      finished.push_back(row);
    }
  return finished;
}

bool Achievements::IsHaveTaskAchReward() const {
  return FunctionGuideSubsystem::IsFunctionGuideFinish() &&
         std::ranges::any_of(Open(), [this](const StdTaskAch* row) { return StateOf(*row) == kTaskWaits; });
}
