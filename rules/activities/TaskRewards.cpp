/*
 * Reads numbered columns of a daily task's row as pairs; the rank picks one stage, whose number
 * builds the column names of the extra rewards.
 */
#include "rules/activities/TaskRewards.h"

#include "base/Format.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"

#include <algorithm>
#include <iterator>

Items RewardsOf(const StdTaskDaily& task, std::int64_t rank) {
  Items rewards = ReadPairs(task, "unLvReward{}", "unLvRewardNum{}", PairRule::StopAtEmptyPair);
  // These pairs are ranges, not items: `id` holds the first rank and `count` the last, both
  // included.
  const auto ranges = ReadPairs(task, "Stage{}StartLevel", "Stage{}EndLevel", PairRule::StopAtEmptyPair);
  const auto own =
      std::ranges::find_if(ranges, [rank](const ItemCount& range) { return range.id <= rank && rank <= range.count; });
  if (own == ranges.end()) return rewards;
  const auto stage = own - ranges.begin() + 1;
  // Doubled braces leave a {} for ReadPairs to number: if the second range matches, the pattern
  // becomes "Stage2Reward{}".
  std::ranges::copy(ReadPairs(task, Format("Stage{0}Reward{{}}", stage), Format("Stage{0}RewardNum{{}}", stage),
                              PairRule::StopAtEmptyPair),
                    std::back_inserter(rewards));
  return rewards;
}
