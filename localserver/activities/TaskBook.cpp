/*
 * Works out how far a player has come with a book's tasks and hands each reward out once. Reached
 * reads a condition's progress from the counters that TaskCounts fills, StatusOf turns it into
 * running, waiting or claimed, and Claim refuses whatever isn't waiting. The Take methods give
 * what the Claim methods return. Nothing is kept here: all state lives in the player's counters.
 */
#include "localserver/activities/TaskBook.h"

#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

Counter TaskBook::CountOf(const Player& player, const Task& task, int condition) const {
  // Such a task has no counter of its own but uses the lifetime one, shared with every row that
  // asks for the same thing.
  if (task.always) return player.lobby.Part<TaskCounts>().EverOf(player, *GetMetaData<StdTaskComplete>(condition));
  return player.Tally(Format("task {0} {1} {2}", name, task.id, condition), task.period);
}
Counter TaskBook::ClaimOf(const Player& player, const Task& task) const {
  return player.Tally(Format("claimed {0} {1}", name, task.id), task.period);
}

void TaskBook::Open(Lobby& lobby, void (*send)(const Player& player)) const {
  lobby.OnEnter(send);
  lobby.OnNewDay(send);
  lobby.Part<TaskCounts>().Follow(*this, [send](Player& player, const auto&, BattleResult::Of*) { send(player); });
}

std::optional<TaskBook::Task> TaskBook::Find(const Player& player, std::uint32_t id) const {
  std::vector<Task> all = tasks(player);
  const auto found = std::ranges::find(all, id, &Task::id);
  return found == all.end() ? std::nullopt : std::optional(std::move(*found));
}

std::int64_t TaskBook::Reached(const Player& player, const Task& task, int condition) const {
  const auto* row = GetMetaData<StdTaskComplete>(condition);
  if (!row) return 0;
  const TaskCounts& counts = player.lobby.Part<TaskCounts>();
  const std::int64_t reached =
      counts.IsState(*row) ? counts.Ever(player, *row) : std::int64_t(CountOf(player, task, condition));
  // With a goal of 5, a counter at 7 gives 5. The goal must not be negative, or the clamp has no
  // valid range.
  return std::clamp<std::int64_t>(reached, 0, row->ConditionP1);
}

TaskStatus TaskBook::StatusOf(const Player& player, const Task& task) const {
  if (IsClaimed(player, task)) return kTaskClaimed;
  const bool done = std::ranges::all_of(task.conditions, [&](int condition) {
    const auto* row = GetMetaData<StdTaskComplete>(condition);
    // A condition without a row keeps the task from ever completing. Without conditions all_of is
    // true, so a gift waits at once.
    return !condition || (row && Reached(player, task, condition) >= row->ConditionP1);
  });
  return done ? kTaskWaits : kTaskRuns;
}

void TaskBook::Restart(const Player& player, const Task& task) const {
  for (const int condition : task.conditions)
    if (condition && !task.always) CountOf(player, task, condition) = 0;
  ClaimOf(player, task) = 0;
}

void TaskBook::Finish(const Player& player, const Task& task) const {
  for (const int condition : task.conditions)
    if (const auto* row = GetMetaData<StdTaskComplete>(condition)) {
      Counter count = CountOf(player, task, condition);
      count = std::max<std::int64_t>(count, row->ConditionP1);
    }
}

Items TaskBook::Claim(const Player& player, std::uint32_t id) const {
  const std::optional<Task> task = Find(player, id);
  if (!task || StatusOf(player, *task) != kTaskWaits) throw Refused(eSign_NotNow);
  // Comes before Did, which may send the task list again: the task must already show as claimed.
  ++ClaimOf(player, *task);
  if (!task->conditions.empty()) Did(player, PROTO_TASKCOND::ETaskCondType_FinishedTask);
  return reward(player, id);
}

Items TaskBook::ClaimAll(const Player& player) const {
  Items all;
  // The status is read just before each claim, so a claim that counts as a finished task can
  // complete one later in the list, which is then claimed too.
  for (const Task& task : tasks(player))
    if (StatusOf(player, task) == kTaskWaits) std::ranges::copy(Claim(player, task.id), std::back_inserter(all));
  return Summed(all);
}

Items TaskBook::Settle(const Player& player, const std::vector<Task>& ended) const {
  Items all;
  for (const Task& task : ended) {
    if (StatusOf(player, task) != kTaskWaits) continue;
    // Doesn't go through Claim, whose Find only knows the player's current tasks.
    ++ClaimOf(player, task);
    std::ranges::copy(reward(player, task.id), std::back_inserter(all));
  }
  return all;
}

GotItems TaskBook::Take(const Player& player, std::uint32_t id) const { return player.Give(Claim(player, id)); }

GotItems TaskBook::TakeFromList(const Player& player, std::uint32_t id) const {
  const Items rewards = Claim(player, id);
  return player.Give(rewards, FromList(rewards));
}

GotItems TaskBook::TakeAll(const Player& player) const {
  const Items items = ClaimAll(player);
  if (items.empty()) throw Refused(eSign_NotNow);
  return player.Give(items);
}

Source FromList(const Items& rewards) {
  using namespace PROTO_ITEMPACK;
  // Gold with silver flies; gold with one other item opens the window for both.
  const bool flies = std::ranges::all_of(rewards, [](const ItemCount& one) {
    return one.id == MoneyItem(CurrencyType_Gold) || one.id == MoneyItem(CurrencyType_Silver) ||
           one.id == MoneyItem(CurrencyType_Medals);
  });
  return {.show = flies ? emItemShowType_None : emItemShowType_Default};
}

}  // namespace localserver
