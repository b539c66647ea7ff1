// A few tasks a day, which battles bring the player nearer to. What they pay stands with the battle's own rewards.
#include "base/Number.h"
#include "battle/rules/TaskConditions.h"
#include "localserver/battle/Fights.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKCHALLENGE;

namespace {

constexpr std::size_t kTasks = 3;
// Tell sends only the first and the last: Advance pays a task as soon as it is fulfilled, so
// nothing is left to claim.
enum Status : std::uint32_t { kInProgress, kClaimable, kRewarded };

// The counters are tallies of the current day, so Advance changes the stored values through them.
struct Task {
  const StdTaskChallenge* row;
  const StdTaskComplete* condition;
  Counter progress, done;
};

// The same for everybody, and others each day.
std::vector<Task> TasksOf(const Player& player) {
  std::vector<const StdTaskChallenge*> all;
  // Rows without a known condition are left out, so `condition` is never null in a Task.
  for (const StdTaskChallenge& row : GetMetaDataMap<StdTaskChallenge>())
    if (GetMetaData<StdTaskComplete>(row.completeID1)) all.push_back(&row);
  // The choice below goes by position, so the order must depend on the ids alone.
  std::ranges::sort(all, {}, &StdTaskChallenge::protoID);
  std::vector<Task> tasks;
  for (std::size_t i = 0; i < std::min(kTasks, all.size()); ++i) {
    // Each day moves on by three rows and starts over at the end. With 10 rows, day 4 takes
    // positions 2, 3 and 4, and day 5 takes 5, 6 and 7. Without rows the loop doesn't run, so
    // there is no division by zero.
    const auto* row = all[(std::size_t(player.lobby.Day()) * kTasks + i) % all.size()];
    const std::string name = "challenge." + std::to_string(row->protoID);
    tasks.push_back({row, GetMetaData<StdTaskComplete>(row->completeID1), player.Tally(name, Period::Day),
                     player.Tally(name + ".done", Period::Day)});
  }
  return tasks;
}

void Tell(const Player& player) {
  TSM_TASKCHALLENGE_LIST list;
  for (const Task& task : TasksOf(player)) {
    // The size is read before the task is added, so `idx` starts at 1.
    stTask& told = list.task.emplace_back(stTask{.taskstdid = std::uint32_t(task.row->protoID),
                                                 .status = task.done ? kRewarded : kInProgress,
                                                 .idx = std::uint32_t(list.task.size() + 1)});
    told.progress.push_back({.conditionid = std::uint32_t(task.condition->protoID), .progressval = std::uint32_t(task.progress)});
  }
  player.Send(std::move(list));
}

void Advance(Player& player, BattleResult::Of& of) {
  for (Task& task : TasksOf(player)) {
    if (task.done) continue;
    // With `superposition` battles add up over the day, otherwise one battle must reach the goal
    // alone. For a goal of 5, with 3 so far and 2 more now, the first kind is done, while the
    // second falls back to 2.
    std::int64_t reached = task.condition->superposition ? std::int64_t(task.progress) : 0;
    for (const auto& [stat, value] : of.stats)
      if (TaskConditions::Counts(*task.condition, std::uint32_t(stat))) reached += value;
    task.progress = std::min<std::int64_t>(reached, task.condition->ConditionP1);
    if (reached < task.condition->ConditionP1) continue;
    // Marked before the reward is given; the check at the top of the loop then keeps it from being
    // paid twice a day.
    ++task.done;
    const PROTO_ARENA_LOGIC::TItemReward reward{.itemId = std::uint32_t(task.row->unLvReward1), .count = std::uint32_t(task.row->unLvRewardNum1)};
    of.report.itemRewards.push_back(reward);
    player.Give({{reward.itemId, reward.count}}, {.show = PROTO_ITEMPACK::emItemShowType_None});  // the result screen tells him
  }
}

}  // namespace

void ChallengeFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) { Tell(player); });
  lobby.OnNewDay([](Player& player) { Tell(player); });
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (BattleResult::Of& of : result.seats) {
      const RoleId role = RoleOf(of.role);
      // Seats without a role, with `noFule` set or without orders bring no progress.
      if (!role || of.report.noFule || of.orders == 0) continue;
      Player player = lobby.Of(role);
      Advance(player, of);
      Tell(player);
    }
  });
}
