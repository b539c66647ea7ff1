// A few tasks a day, which battles bring the player nearer to. What they pay stands with the battle's own rewards.
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKCHALLENGE;

namespace {

constexpr std::size_t kTasks = 3;
enum Status : std::uint32_t { kInProgress, kClaimable, kRewarded };

struct Challenge {
  const StdTaskChallenge* row;
  TaskCounts::Task task;
  Counter done;
};

// The same for everybody, and others each day.
std::vector<Challenge> ChallengesOf(const Player& player) {
  std::vector<const StdTaskChallenge*> all;
  for (const StdTaskChallenge& row : GetMetaDataMap<StdTaskChallenge>())
    if (GetMetaData<StdTaskComplete>(row.completeID1)) all.push_back(&row);
  std::ranges::sort(all, {}, &StdTaskChallenge::protoID);
  std::vector<Challenge> today;
  for (std::size_t i = 0; i < std::min(kTasks, all.size()); ++i) {
    const auto* row = all[(std::size_t(player.lobby.Day()) * kTasks + i) % all.size()];
    const std::string name = "challenge." + std::to_string(row->protoID);
    today.push_back({row,
                     {.name = name, .condition = row->completeID1, .period = Period::Day},
                     player.Tally(name + ".done", Period::Day)});
  }
  return today;
}

std::vector<TaskCounts::Task> Open(const Player& player) {
  std::vector<TaskCounts::Task> open;
  for (const Challenge& one : ChallengesOf(player))
    if (!one.done) open.push_back(one.task);
  return open;
}

void Tell(const Player& player) {
  TSM_TASKCHALLENGE_LIST list;
  const TaskCounts& counts = player.lobby.Part<TaskCounts>();
  for (const Challenge& one : ChallengesOf(player)) {
    stTask& told = list.task.emplace_back(stTask{.taskstdid = std::uint32_t(one.row->protoID),
                                                 .status = one.done ? kRewarded : kInProgress,
                                                 .idx = std::uint32_t(list.task.size() + 1)});
    told.progress.push_back(
        {.conditionid = std::uint32_t(one.task.condition), .progressval = std::uint32_t(counts.Of(player, one.task))});
  }
  player.Send(std::move(list));
}

void Reward(Player& player, BattleResult::Of* battle) {
  for (Challenge& one : ChallengesOf(player)) {
    if (one.done || !player.lobby.Part<TaskCounts>().Done(player, one.task)) continue;
    ++one.done;
    const PROTO_ARENA_LOGIC::TItemReward reward{.itemId = std::uint32_t(one.row->unLvReward1),
                                                .count = std::uint32_t(one.row->unLvRewardNum1)};
    if (battle) battle->report.itemRewards.push_back(reward);
    player.Give({{reward.itemId, reward.count}},
                {.show = PROTO_ITEMPACK::emItemShowType_None});  // the result screen tells him
  }
  Tell(player);
}

}  // namespace

void ChallengeFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) { Tell(player); });
  lobby.OnNewDay([](Player& player) { Tell(player); });
  lobby.Part<TaskCounts>().Add({.open = Open, .moved = Reward});
}
