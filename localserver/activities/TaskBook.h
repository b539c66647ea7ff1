#pragma once

#include "localserver/lobby/Player.h"
#include "rules/activities/TaskStatus.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace localserver {

// The tasks of one feature: how far players have come with each, and its reward, once. This is a whole feature, for a
// table StdDrill with the columns `task` (a row of StdTaskComplete), `item1`, `number1` and so on:
//
//   std::vector<TaskBook::Task> DrillTasks(const Player&) {
//     std::vector<TaskBook::Task> tasks;
//     for (const StdDrill& row : GetMetaDataMap<StdDrill>())
//       tasks.push_back({.id = std::uint32_t(row.ID), .conditions = {row.task}, .period = Period::Day});
//     return tasks;
//   }
//   Items DrillReward(const Player&, std::uint32_t id) {
//     return ReadPairs(*GetMetaData<StdDrill>(id), "item{}", "number{}", PairRule::SkipEmptyIds);
//   }
//   constexpr TaskBook kDrill{"drill", DrillTasks, DrillReward};
//
//   void SendDrill(const Player& player) { player.Send(TSM_DRILL_LIST{.task = kDrill.Records<stTask>(player)}); }
//
//   void DrillFeature(Lobby& lobby) {
//     kDrill.Open(lobby, SendDrill);
//     lobby.On([](Player& player, const TCM_DRILL_GETREWARD& request) {
//       kDrill.Take(player, request.taskstdid);
//       SendDrill(player);
//     });
//   }
//
// Its screen is a TaskSubUI (widgets/tasks/TaskSubUI.h). TaskCounts.h explains what tasks can ask for.
struct TaskBook {
  struct Task {
    std::uint32_t id = 0;
    // Rows of StdTaskComplete, all of which must be met; 0 is ignored. Without any, the task is a gift: a box on a
    // progress bar, listed once the player has its points.
    std::vector<int> conditions{};
    std::uint32_t vehicle = 0;     // only progress with this vehicle counts; 0: with any vehicle
    Period period = Period::Ever;  // the task restarts with each period; for an event, pass the start of its run
    bool always = false;           // progress from before the task began counts, too
  };

  std::string_view name;                             // must be unique: the names of stored counters contain it
  std::vector<Task> (*tasks)(const Player&);         // the player's current tasks, including claimed ones
  Items (*reward)(const Player&, std::uint32_t id);  // the reward of one of these tasks
  // Completed tasks that aren't claimed when their day or week ends are mailed (UnclaimedRewards.h). For tasks that
  // also give something else, such as points: gives that, and returns what is mailed.
  Items (*unclaimed)(const Player&) = nullptr;
  std::string_view from = "";  // id of a text that names the tasks in this mail

  // Players get the tasks on entering, at midnight, and whenever there is progress. A feature that needs to know which
  // tasks have changed calls TaskCounts::Follow instead.
  void Open(Lobby& lobby, void (*send)(const Player& player)) const;

  // Gives the reward, or refuses. Returns what the player really got.
  GotItems Take(const Player& player, std::uint32_t id) const;
  GotItems TakeFromList(const Player& player, std::uint32_t id) const;  // see `FromList`
  GotItems TakeAll(const Player& player) const;  // of all completed tasks; refuses if there are none
  // The same without giving the reward: for callers that mail it, or give it to another player.
  Items Claim(const Player& player, std::uint32_t id) const;
  Items ClaimAll(const Player& player) const;
  // The unclaimed rewards of tasks that the player no longer has, after the end of an event.
  Items Settle(const Player& player, const std::vector<Task>& ended) const;

  std::optional<Task> Find(const Player& player, std::uint32_t id) const;
  TaskStatus StatusOf(const Player& player, const Task& task) const;
  bool IsClaimed(const Player& player, const Task& task) const { return ClaimOf(player, task) > 0; }
  // The player's progress with one of the task's conditions, at most the required number.
  std::int64_t Reached(const Player& player, const Task& task, int condition) const;
  void Restart(const Player& player, const Task& task) const;  // from 0, and it can be claimed again
  void Finish(const Player& player, const Task& task) const;   // for the cheat `@task`: sets all progress to its goal

  // For any record with `taskstdid` and `status`, and with `progress` or `progressval`.
  template <class Record> void Fill(const Player& player, const Task& task, Record& record) const {
    record.taskstdid = task.id;
    record.status = decltype(record.status)(StatusOf(player, task));
    for (const int condition : task.conditions) {
      if (!condition) continue;
      const auto reached = std::uint32_t(Reached(player, task, condition));
      if constexpr (requires { record.progress; }) {
        auto& one = record.progress.emplace_back();
        one.conditionid = std::uint32_t(condition);
        one.progressval = reached;
      } else {
        record.progressval += reached;
      }
    }
  }
  template <class Record> std::vector<Record> Records(const Player& player) const {
    std::vector<Record> records;
    for (const Task& task : tasks(player)) Fill(player, task, records.emplace_back());
    return records;
  }

private:
  friend class TaskCounts;
  // The progress counter of this task. Not used for values such as a rank, which are read directly.
  Counter CountOf(const Player& player, const Task& task, int condition) const;
  Counter ClaimOf(const Player& player, const Task& task) const;
};

// For tasks that players claim one after the other in a list: money flies to its display, and only other rewards open a
// window.
Source FromList(const Items& rewards);

}  // namespace localserver
