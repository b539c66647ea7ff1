/*
 * Shows the player one task at a time out of StdTaskMain. The current task isn't stored: MainTask
 * works it out from the rewards that are claimed, so a claim moves the player on by itself.
 * kMainTasks keeps the claims and finds the rewards, and SendStep sends the current task after
 * progress or a claim.
 */
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "rules/activities/TaskConditions.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKMAINLINE;

namespace {

// Declared here because of a circle: MainTask calls it, it uses kMainTasks, and kMainTasks is made
// from MainTask.
bool IsMainTaskClaimed(const Player& player, const StdTaskMain& task);

// The first task whose reward the player hasn't claimed; when all are claimed, the last one.
std::vector<TaskBook::Task> MainTask(const Player& player) {
  std::vector<const StdTaskMain*> rows;
  for (const StdTaskMain& row : GetMetaDataMap<StdTaskMain>()) rows.push_back(&row);
  if (rows.empty()) return {};
  // protoID sets the order of the tasks, whatever order the table's map has.
  std::ranges::sort(rows, {}, &StdTaskMain::protoID);
  const auto now = std::ranges::find_if(rows, [&](const auto* row) { return !IsMainTaskClaimed(player, *row); });
  const StdTaskMain& task = now == rows.end() ? *rows.back() : **now;
  // With always, what the player did before reaching the task counts too, so a task can be
  // complete as soon as it appears.
  return {{.id = std::uint32_t(task.protoID), .conditions = TaskConditions::Of(task), .always = true}};
}
constexpr TaskBook kMainTasks{"main", MainTask, [](const Player&, std::uint32_t id) {
                                return ReadPairs(*GetMetaData<StdTaskMain>(id), "Reward{}", "RewardNum{}",
                                                 PairRule::StopAtEmptyPair);
                              }};

bool IsMainTaskClaimed(const Player& player, const StdTaskMain& task) {
  return kMainTasks.IsClaimed(player, {.id = std::uint32_t(task.protoID)});
}

void SendStep(const Player& player) {
  player.Send(TSM_TASKMAINLINE_UPDATE{.task = kMainTasks.Records<stMainTask>(player)});
}

}  // namespace

// Tasks that lead players through the game, one after the other.
void MainTaskFeature(Lobby& lobby) {
  // Turns the tally 'main task', a number of claimed tasks, into one row per task: a count of 3
  // gives 'claimed main 1', 'claimed main 2' and 'claimed main 3'. Ids end at 12, and OR IGNORE
  // keeps rows that exist.
  lobby.Tables("main tasks",
               {"WITH RECURSIVE task(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM task WHERE id < 12) "
                "INSERT OR IGNORE INTO tally SELECT role, 'claimed main ' || id, 0, 1 FROM tally JOIN task "
                "ON id <= count WHERE name = 'main task'"});
  lobby.OnEnter(
      [](Player& player) { player.Send(TSM_TASKMAINLINE_LIST{.task = kMainTasks.Records<stMainTask>(player)}); });
  lobby.Part<TaskCounts>().Follow(kMainTasks, [](Player& player, auto&, auto*) { SendStep(player); });
  lobby.On([](Player& player, const TCM_TASKMAINLINE_GETREWARD& request) {
    if (request.show)
      kMainTasks.Take(player, request.taskstdid);
    else
      kMainTasks.TakeFromList(player, request.taskstdid);
    SendStep(player);
  });
}
