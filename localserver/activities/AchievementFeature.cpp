#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKACH.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using namespace PROTO_TASKACH;

namespace {

Items AsksOf(const StdTaskAch& row) {
  return ReadPairs(row, "complete_id{}", "complete_data{}", PairRule::StopAtEmptyId);
}

// What achievements ask for: each of these conditions counts up to the last step of its chain.
std::vector<TaskBook::Task> Asked(const Player&) {
  std::set<int> conditions;
  for (const StdTaskAch& row : GetMetaDataMap<StdTaskAch>())
    for (const ItemCount& one : AsksOf(row)) conditions.insert(int(one.id));
  std::vector<TaskBook::Task> tasks;
  for (const int id : conditions) tasks.push_back({.id = std::uint32_t(id), .conditions = {id}, .always = true});
  return tasks;
}
constexpr TaskBook kAsked{"achievement", Asked, nullptr};

std::int64_t Reached(const Player& player, std::int64_t condition) {
  const auto* row = GetMetaData<StdTaskComplete>(condition);
  return row ? player.lobby.Part<TaskCounts>().Ever(player, *row) : 0;
}

void TellReached(const Player& player) {
  TSM_TASKACH_DATA told;
  for (const TaskBook::Task& one : Asked(player))
    told.data_list.push_back(
        {.data_id = one.id,
         .data_value = std::uint32_t(std::clamp<std::int64_t>(Reached(player, one.id), 0, INT32_MAX))});
  player.Send(std::move(told));
}

bool IsRewarded(const Player& player, std::uint32_t id) {
  return player.db.First<bool>("SELECT 1 FROM achievement WHERE role = ? AND id = ?", player.role, id).has_value();
}

void Claim(Player& player, const TCM_TASKACH_GETREWARD& wish) {
  const auto* row = GetMetaData<StdTaskAch>(wish.ach_id);
  const bool may =
      row && player.Level() >= std::uint32_t(row->needLv) && !IsRewarded(player, wish.ach_id) &&
      (!row->needTask || IsRewarded(player, std::uint32_t(row->needTask))) &&
      std::ranges::all_of(AsksOf(*row), [&](const ItemCount& one) { return Reached(player, one.id) >= one.count; });
  if (!may) throw Refused(eSign_NotNow);
  player.db.Run("INSERT INTO achievement (role, id) VALUES (?, ?)", player.role, wish.ach_id);
  player.Give(ReadPairs(*row, "Reward{}", "RewardNum{}", PairRule::StopAtEmptyPair));
  player.Send(TSM_TASKACH_REWARD_LIST{.ach_list = {wish.ach_id}});
  Did(player, PROTO_TASKCOND::ETaskCondType_FinishedTask);
}

}  // namespace

// What players have done in all the time here, in steps.
void AchievementFeature(Lobby& lobby) {
  // In the order of their rewards, as the screen shows them.
  lobby.Tables("achievements", {"CREATE TABLE achievement (role INTEGER, id INTEGER, PRIMARY KEY (role, id))"});
  lobby.OnEnter([](Player& player) {
    player.Send(TSM_TASKACH_REWARD_LIST{.ach_list = player.db.Rows<std::uint32_t>(
                                            "SELECT id FROM achievement WHERE role = ? ORDER BY rowid", player.role)});
    TellReached(player);
  });
  lobby.Part<TaskCounts>().Follow(kAsked, [](Player& player, const auto&, auto*) { TellReached(player); });
  lobby.On(Claim);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_TASKACH, CM_TASKACH_DATA, [](Player& player) { TellReached(player); });
}
