/*
 * Lets players claim rewards for achievements, each of which can require several counted
 * conditions. The counts are kept by TaskCounts, which follows one task for each condition; here
 * they are read, sent and compared with what the table rows demand. The database table holds just
 * the claimed achievements, so a missing row means that the reward is still open. Players get the
 * claimed ones and then the counts when they enter, and the counts again when one changes or when
 * the client asks.
 */
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKACH.h"
#include "rules/activities/AchievementRequirements.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <vector>

using namespace localserver;
using namespace PROTO_TASKACH;

namespace {

// One task for each condition. It counts up to the last step of its chain of achievements.
std::vector<TaskBook::Task> ConditionTasks(const Player&) {
  std::vector<int> conditions;
  for (const StdTaskAch& row : GetMetaDataMap<StdTaskAch>())
    for (const AchievementRequirement& one : RequirementsOf(row))
      if (one.condition) conditions.push_back(one.condition);
  // Several achievements may count the same condition. Sorting comes first because `unique` drops
  // only equal neighbours: 7, 3, 7 becomes 3, 7.
  std::ranges::sort(conditions);
  conditions.erase(std::ranges::unique(conditions).begin(), conditions.end());
  std::vector<TaskBook::Task> tasks;
  for (const int id : conditions) tasks.push_back({.id = std::uint32_t(id), .conditions = {id}, .always = true});
  return tasks;
}
constexpr TaskBook kConditionTasks{"achievement", ConditionTasks, nullptr};

// A condition without a row in the tables counts as 0, so an achievement that asks for 1 or more
// of it can't be claimed.
std::int64_t Reached(const Player& player, std::int64_t condition) {
  const auto* row = GetMetaData<StdTaskComplete>(condition);
  return row ? player.lobby.Part<TaskCounts>().Ever(player, *row) : 0;
}

// Counts have 64 bits and the message has 32, so they are cut to the range from 0 to INT32_MAX
// instead of wrapping around.
void SendReached(const Player& player) {
  TSM_TASKACH_DATA message;
  for (const TaskBook::Task& one : ConditionTasks(player))
    message.data_list.push_back(
        {.data_id = one.id,
         .data_value = std::uint32_t(std::clamp<std::int64_t>(Reached(player, one.id), 0, INT32_MAX))});
  player.Send(std::move(message));
}

bool IsRewarded(const Player& player, std::uint32_t id) {
  return player.db.First<bool>("SELECT 1 FROM achievement WHERE role = ? AND id = ?", player.role, id).has_value();
}

void Claim(Player& player, const TCM_TASKACH_GETREWARD& request) {
  const auto* row = GetMetaData<StdTaskAch>(request.ach_id);
  // The id comes from the client, so `row` is tested before anything reads it. A `needTask` other
  // than 0 is the achievement that must have been claimed earlier, which keeps the steps of a
  // chain in order.
  const bool canClaim = row && std::cmp_greater_equal(player.Level(), row->needLv) &&
                        !IsRewarded(player, request.ach_id) &&
                        (!row->needTask || IsRewarded(player, std::uint32_t(row->needTask))) &&
                        std::ranges::all_of(RequirementsOf(*row), [&](const AchievementRequirement& one) {
                          return !one.condition || Reached(player, one.condition) >= one.count;
                        });
  if (!canClaim) throw Refused(eSign_NotNow);
  // From here on IsRewarded refuses the same request, and achievements that name this one in
  // `needTask` can be claimed.
  player.db.Run("INSERT INTO achievement (role, id) VALUES (?, ?)", player.role, request.ach_id);
  const Items rewards = ReadPairs(*row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair);
  player.Give(rewards, FromList(rewards));
  player.Send(TSM_TASKACH_REWARD_LIST{.ach_list = {request.ach_id}});
  Did(player, PROTO_TASKCOND::ETaskCondType_FinishedTask);
}

}  // namespace

// Achievements: what players have done since they joined, in steps.
void AchievementFeature(Lobby& lobby) {
  // Rows are in the order in which achievements were rewarded: the screen shows them like that.
  lobby.Tables("achievements", {"CREATE TABLE achievement (role INTEGER, id INTEGER, PRIMARY KEY (role, id))"});
  lobby.OnEnter([](Player& player) {
    player.Send(TSM_TASKACH_REWARD_LIST{.ach_list = player.db.Rows<std::uint32_t>(
                                            "SELECT id FROM achievement WHERE role = ? ORDER BY rowid", player.role)});
    SendReached(player);
  });
  lobby.Part<TaskCounts>().Follow(kConditionTasks, [](Player& player, const auto&, auto*) { SendReached(player); });
  lobby.On(Claim);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_TASKACH, CM_TASKACH_DATA, [](Player& player) { SendReached(player); });
}
