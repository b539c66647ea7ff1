#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKMAINLINE;

namespace {

// The first that he hasn't taken the reward of; null after the last one.
const StdTaskMain* Now(const Player& player) {
  std::vector<const StdTaskMain*> tasks;
  for (const StdTaskMain& task : GetMetaDataMap<StdTaskMain>()) tasks.push_back(&task);
  std::ranges::sort(tasks, {}, &StdTaskMain::protoID);
  const auto had = std::size_t(std::int64_t(player.Tally("main task", Period::Ever)));
  return had < tasks.size() ? tasks[had] : nullptr;
}

stMainTask State(const Player& player, const StdTaskMain& task) {
  stMainTask state{.taskstdid = std::uint32_t(task.protoID), .status = 1};
  for (const int id : {task.completeID1, task.completeID2, task.completeID3}) {
    const StdTaskComplete* condition = id ? GetMetaData<StdTaskComplete>(id) : nullptr;
    if (!condition) break;
    const std::int64_t reached =
        std::min<std::int64_t>(player.lobby.Part<TaskCounts>().Ever(player, *condition), condition->ConditionP1);
    if (reached < condition->ConditionP1) state.status = 0;
    state.progress.push_back({.conditionid = std::uint32_t(id), .progressval = std::uint32_t(reached)});
  }
  return state;
}

void Tell(const Player& player) {
  TSM_TASKMAINLINE_LIST tasks;
  if (const StdTaskMain* task = Now(player)) tasks.task.push_back(State(player, *task));
  player.Send(tasks);
}

void TakeReward(Player& player, std::uint32_t id) {
  const StdTaskMain* task = Now(player);
  if (!task || std::uint32_t(task->protoID) != id || State(player, *task).status != 1) throw Refused(eRoom_NotForSale);
  ++player.Tally("main task", Period::Ever);
  player.Give(ReadPairs(*task, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyId));
  Tell(player);
}

}  // namespace

// Tasks that lead players through the game, one after the other.
void MainTaskFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) { Tell(player); });
  // By then he has what the battle brought him, his new rank too.
  lobby.Part<Fights>().OnReleased(
      [&lobby](const std::string& role, const std::string&) { Tell(lobby.Of(RoleOf(role))); });
  lobby.On([](Player& player, const TCM_TASKMAINLINE_GETREWARD& wish) { TakeReward(player, wish.taskstdid); });
}
