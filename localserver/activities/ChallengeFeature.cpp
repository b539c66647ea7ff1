// A few tasks a day, which battles bring the player nearer to. What they pay stands with the battle's own rewards.
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKCHALLENGE;

namespace {

// The same for everybody, and others each day.
std::vector<TaskBook::Task> ChallengesOfToday(const Player& player) {
  constexpr std::size_t kTasks = 3;
  std::vector<const StdTaskChallenge*> all;
  for (const StdTaskChallenge& row : GetMetaDataMap<StdTaskChallenge>())
    if (GetMetaData<StdTaskComplete>(row.completeID1)) all.push_back(&row);
  std::ranges::sort(all, {}, &StdTaskChallenge::protoID);
  std::vector<TaskBook::Task> today;
  for (std::size_t i = 0; i < std::min(kTasks, all.size()); ++i) {
    const auto* row = all[(std::size_t(player.lobby.Day()) * kTasks + i) % all.size()];
    today.push_back({.id = std::uint32_t(row->protoID), .conditions = {row->completeID1}, .period = Period::Day});
  }
  return today;
}
constexpr TaskBook kChallenges{"challenge", ChallengesOfToday, [](const Player&, std::uint32_t id) {
                                 return ReadPairs(*GetMetaData<StdTaskChallenge>(id), "unLvReward{}", "unLvRewardNum{}",
                                                  PairRule::StopAtEmptyId);
                               }};

void Tell(const Player& player) {
  TSM_TASKCHALLENGE_LIST list{.task = kChallenges.Records<PROTO_TASKCHALLENGE::stTask>(player)};
  for (std::size_t i = 0; i < list.task.size(); ++i) list.task[i].idx = std::uint32_t(i + 1);
  player.Send(std::move(list));
}

void Reward(const Player& player, BattleResult::Of* battle) {
  const GotItems got = player.Give(kChallenges.ClaimAll(player), {.show = PROTO_ITEMPACK::emItemShowType_None});
  if (battle)  // its result screen shows them
    for (PROTO_ARENA_LOGIC::TItemReward& reward : ListOf<PROTO_ARENA_LOGIC::TItemReward>(got))
      battle->report.itemRewards.push_back(std::move(reward));
  Tell(player);
}

}  // namespace

void ChallengeFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) { Tell(player); });
  lobby.OnNewDay([](Player& player) { Tell(player); });
  lobby.Part<TaskCounts>().Follow(kChallenges,
                                  [](Player& player, auto&, BattleResult::Of* battle) { Reward(player, battle); });
}
