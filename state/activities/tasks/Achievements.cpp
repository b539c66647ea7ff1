/*
 * Derives what is shown about achievements from two pieces of server state, the claimed ids in
 * `rewarded` and the counters in `reached`, combined with the table rows. StateOf is the base:
 * Open, Describe and the red dot ask it, and it checks the requirements with IsMet. No result is
 * cached, so new server data takes effect at the next call.
 */
#include "state/activities/tasks/Achievements.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/markup.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "rules/activities/AchievementRequirements.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <utility>

std::uint32_t Achievements::ReachedOf(std::uint32_t condition) const {
  const auto found = reached.find(condition);
  return found == reached.end() ? 0 : found->second;
}

namespace {

bool IsMet(const AchievementRequirement& one) {
  // A requirement without a condition counts as met. A counter that the server hasn't sent reads
  // as 0.
  return !one.condition || std::int64_t(Achievements::Ins().ReachedOf(std::uint32_t(one.condition))) >= one.count;
}

}  // namespace

TaskStatus Achievements::StateOf(const StdTaskAch& row) const {
  // Tested first, so that a claimed achievement stays claimed whatever its counters say.
  if (std::ranges::count(rewarded, std::uint32_t(row.protoID))) return kTaskClaimed;
  return std::ranges::all_of(RequirementsOf(row), IsMet) ? kTaskWaits : kTaskRuns;
}

std::vector<const StdTaskAch*> Achievements::Open() const {
  std::vector<const StdTaskAch*> open;
  for (const StdTaskAch& row : GetMetaDataMap<StdTaskAch>()) {
    // A `needTask` without a row gives null, which doesn't lock the achievement.
    const StdTaskAch* before = row.needTask ? GetMetaData<StdTaskAch>(row.needTask) : nullptr;
    if (std::cmp_greater_equal(GlobalDatas::Datas().Militaryrank(), row.needLv) && StateOf(row) != kTaskClaimed &&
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
      // A claimed step replaces the one it needs: if 2 needs 1, the ids 1, 7, 2 give 7, 2. This
      // relies on a step standing after its predecessor in `rewarded`.
      std::erase_if(finished, [row](const StdTaskAch* before) { return before->protoID == row->needTask; });
      finished.push_back(row);
    }
  return finished;
}

std::vector<const StdTaskAch*> Achievements::Following(const StdTaskAch& row) const {
  std::vector<const StdTaskAch*> rows, chain;
  for (const StdTaskAch& one : GetMetaDataMap<StdTaskAch>()) rows.push_back(&one);
  // This order lets one pass find the chain, as long as each step has a higher id than the one
  // before. Of two rows that need the same step, the one with the lower id continues the chain.
  std::ranges::sort(rows, {}, &StdTaskAch::protoID);
  int last = row.protoID;
  for (const StdTaskAch* one : rows)
    if (one->needTask == last) {
      chain.push_back(one);
      last = one->protoID;
    }
  return chain;
}

// Additional rewards of later steps.
static std::string FollowUpRewards(const StdTaskAch& row) {
  // Ids without an item row are skipped; if no name remains, the heading is left out too.
  std::string names;
  for (const std::int32_t id : ReadIds(row.followTask))
    if (const auto* item = GetMetaData<StdItem>(id)) names = UICommonUtil::Listed(names, L(item->item_name));
  return names.empty() ? names : Format(L("ID_Task_FollowUpReward"), UICommonUtil::Inked(names, "accent"));
}

// What its name leaves open, and below it what later steps bring.
static std::string TextOf(const StdTaskAch& row, bool claimed) {
  const std::string about = row.describe.empty() ? "" : L(row.describe), later = claimed ? "" : FollowUpRewards(row);
  return about.empty() || later.empty() ? about + later : about + "\n" + later;
}

TaskData Achievements::Describe(const StdTaskAch& row) const {
  const StdTaskAch* before = row.needTask ? GetMetaData<StdTaskAch>(row.needTask) : nullptr;
  const auto conditions = RequirementsOf(row);
  const auto unmet = std::ranges::find_if_not(conditions, IsMet);
  // With 5 of 5 and 2 of 8, the second is shown, as 2/8; once all are met, the first stands for
  // them.
  const AchievementRequirement shown = unmet == conditions.end() ? conditions.front() : *unmet;
  return {.id = std::uint32_t(row.protoID),
          .name = L(row.taskName),
          .text = TextOf(row, StateOf(row) == kTaskClaimed),
          .icon = Format("task_type_2{0}", row.icon),
          .status = StateOf(row),
          .reached = std::min<std::int64_t>(ReachedOf(std::uint32_t(shown.condition)), shown.count),
          .needed = shown.count,
          .rewards = ReadPairs(row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair),
          .jump = row.guideButton,
          .locked = before && StateOf(*before) != kTaskClaimed ? L("ID_Task_OneByOne") : ""};
}

bool Achievements::IsHaveTaskAchReward() const {
  return GuideDatas::IsFinished() &&
         std::ranges::any_of(Open(), [this](const StdTaskAch* row) { return StateOf(*row) == kTaskWaits; });
}
