/*
 * Runs the day's tasks and the reward boxes that their points open. TasksOfToday works the list
 * out anew on each call from the table, the date, and the rank and VIP level noted at the start of
 * the day. Claiming a task also adds its points to the sums of the day and the week, and OpenBoxes
 * compares these sums with the table to find the boxes. What the player leaves unclaimed goes
 * through ClaimRest, tasks before boxes, because the tasks' points may open further boxes.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "rules/activities/TaskConditions.h"
#include "rules/activities/TaskRewards.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_TASKDAILY;

namespace {

// The player's rank and VIP level at the beginning of the day: a promotion doesn't remove tasks.
Counter MorningRank(const Player& player) { return player.Tally("daily rank", Period::Day); }
Counter MorningVip(const Player& player) { return player.Tally("daily vip", Period::Day); }

// Whether anybody else was on this server before today. Most players have one of their own, where nobody needs fuel.
bool HasCompany(const Player& player) {
  // Roles created since midnight don't count, so a newcomer doesn't change the list in the middle
  // of the day.
  return player.db
      .First<int>("SELECT 1 FROM role WHERE id <> ? AND created < ?", player.role, Midnight(0, player.lobby.Time()))
      .has_value();
}
bool NeedsFriend(const StdTaskDaily& row) {
  const auto* condition = GetMetaData<StdTaskComplete>(row.completeID1);
  // A row whose condition doesn't exist counts as one that needs no friend.
  return condition && condition->completeCondition == PROTO_TASKCOND::ETaskCondType_DailyGiveStamina;
}

// Some tasks are the same each day. Four of the others are chosen by date, the same for all players.
std::vector<TaskBook::Task> TasksOfToday(const Player& player) {
  constexpr int kFixed = 1, kDrawn = 2;  // taskType
  constexpr std::size_t kDrawnToday = 4;
  // A rank that hasn't been noted yet reads as 0, which the max raises to 1.
  const std::int64_t rank = std::max<std::int64_t>(MorningRank(player), 1), vip = MorningVip(player);
  const auto of = [&player, rank, vip](int type) {
    std::vector<const StdTaskDaily*> rows;
    // The database is asked last, and only for tasks that need a friend and pass the other tests.
    for (const StdTaskDaily& row : GetMetaDataMap<StdTaskDaily>())
      if (row.taskType == type && row.needLv <= rank && row.needVip <= vip && (!NeedsFriend(row) || HasCompany(player)))
        rows.push_back(&row);
    return rows;
  };
  std::vector<const StdTaskDaily*> today = of(kFixed), others = of(kDrawn);
  // Sorts by a number mixed from the row's id and the day, so the order changes daily but is the
  // same for each call and player. Unsigned products wrap by definition, and as the factors are
  // odd, different ids can't get equal numbers. A row that the player's rank rules out simply
  // gives way to the next in this order.
  std::ranges::sort(others, {}, [day = std::uint32_t(player.lobby.Day())](const StdTaskDaily* row) {
    return (std::uint32_t(row->protoID) * 2654435761u ^ day * 2246822519u) * 3266489917u;
  });
  // The min covers players for whom fewer than four rows are left.
  std::ranges::copy_n(others.begin(), std::ptrdiff_t(std::min(kDrawnToday, others.size())), std::back_inserter(today));
  std::vector<TaskBook::Task> tasks;
  for (const StdTaskDaily* row : today)
    tasks.push_back({.id = std::uint32_t(row->protoID), .conditions = TaskConditions::Of(*row), .period = Period::Day});
  return tasks;
}
Items ClaimRest(const Player& player);
constexpr TaskBook kDaily{
    "daily", TasksOfToday,
    [](const Player& player, std::uint32_t id) { return RewardsOf(*GetMetaData<StdTaskDaily>(id), player.Level()); },
    ClaimRest, "ID_SourceName_13"};

Counter PointsOf(const Player& player, Period period) {
  return player.Tally(period == Period::Week ? "task points of the week" : "task points of the day", period);
}

// The boxes that the player's points have opened.
std::vector<TaskBook::Task> OpenBoxes(const Player& player) {
  std::vector<TaskBook::Task> boxes;
  for (const StdTaskRate& row : GetMetaDataMap<StdTaskRate>()) {
    const Period period = row.RateType == emRewardType_Weekly ? Period::Week : Period::Day;
    // Reaching the number is enough: 60 points open the boxes at 20, 40 and 60. Claimed boxes stay
    // in this list; kBoxes knows which they are.
    if (PointsOf(player, period) >= row.RateCount)
      boxes.push_back({.id = std::uint32_t(row.protoID), .period = period});
  }
  return boxes;
}
// Has no function for unclaimed rewards, unlike kDaily, because ClaimRest settles the boxes
// itself.
constexpr TaskBook kBoxes{"daily box", OpenBoxes, [](const Player&, std::uint32_t id) {
                            return ReadPairs(*GetMetaData<StdTaskRate>(id), "Reward{}", "Num{}",
                                             PairRule::SkipEmptyIds);
                          }};

void SendPoints(const Player& player) {
  TSM_SEND_PROGRESS_REWARD message{.daily_progress = std::uint32_t(PointsOf(player, Period::Day)),
                                   .weekly_progress = std::uint32_t(PointsOf(player, Period::Week))};
  for (const TaskBook::Task& box : OpenBoxes(player))
    if (kBoxes.IsClaimed(player, box))
      (box.period == Period::Week ? message.weekly_rewards : message.daily_rewards).push_back(box.id);
  player.Send(std::move(message));
}
void SendTask(const Player& player, std::uint32_t id) {
  PROTO_TASKDAILY::stTask task;
  // The id must be one of today's tasks, since the result of Find is used without a check.
  kDaily.Fill(player, *kDaily.Find(player, id), task);
  player.Send(TSM_TASKDAILY_UPDATE{.task = std::move(task)});
}
void SendAll(const Player& player) {
  player.Send(TSM_TASKDAILY_LIST{.task = kDaily.Records<PROTO_TASKDAILY::stTask>(player), .whole = true});
  SendPoints(player);
}

// Other games keep tasks until the next login. Claimed ones wait for nothing.
void SendEnded(const Player& player) {
  if (!player.lobby.Reaches(player.role)) return;
  TSM_TASKDAILY_LIST ended{.task = kDaily.Records<PROTO_TASKDAILY::stTask>(player)};
  // Changes only the message. The book keeps the real status, so unclaimed rewards can still be
  // settled.
  for (PROTO_TASKDAILY::stTask& task : ended.task) task.status = kTaskClaimed;
  player.Send(std::move(ended));
}

void GainPoints(const Player& player, std::uint32_t task) {
  // A task worth 10 points adds 10 to both sums, which then open their own boxes.
  for (const Period period : {Period::Day, Period::Week})
    PointsOf(player, period) += GetMetaData<StdTaskDaily>(task)->GetPoint;
}

Items ClaimWithPoints(const Player& player, std::uint32_t id) {
  // Comes before the points, so that a claim that throws doesn't bring any.
  const Items rewards = kDaily.Claim(player, id);
  GainPoints(player, id);
  return rewards;
}

// At the end of the day: the tasks, and the boxes that their points open. The week's boxes stay until its end.
Items ClaimRest(const Player& player) {
  Items rest;
  // Settled one by one, because only tasks that pay out a reward may bring points.
  for (const TaskBook::Task& task : TasksOfToday(player))
    if (const Items rewards = kDaily.Settle(player, {task}); !rewards.empty()) {
      GainPoints(player, task.id);
      std::ranges::copy(rewards, std::back_inserter(rest));
    }
  // Must follow the loop: with 50 points and an unclaimed task worth 10, the box at 60 opens only
  // now.
  std::vector<TaskBook::Task> boxes = OpenBoxes(player);
  // OpenBoxes also returns the week's boxes, which go on to the next day unless their period ends
  // too.
  std::erase_if(boxes, [&player](const TaskBook::Task& box) { return !UnclaimedRewards::Ends(player, box.period); });
  std::ranges::copy(kBoxes.Settle(player, boxes), std::back_inserter(rest));
  return rest;
}

}  // namespace

// Daily tasks, and the boxes of the day and the week, which open when their points are reached.
void DailyTaskFeature(Lobby& lobby) {
  lobby.OnEnter(SendAll);
  lobby.OnDayEnded(SendEnded);
  lobby.OnNewDay([](Player& player) {
    // Both values must be noted before SendAll, whose list of tasks depends on them.
    MorningRank(player) = player.Level();
    MorningVip(player) = VipLevel(player);
    SendAll(player);
  });
  lobby.Part<TaskCounts>().Follow(kDaily, [](Player& player, const std::vector<std::uint32_t>& tasks, auto*) {
    for (const std::uint32_t id : tasks) SendTask(player, id);
  });
  lobby.On([](Player& player, const TCM_TASKDAILY_GETREWARD& request) {
    const Items rewards = ClaimWithPoints(player, request.taskstdid);
    player.Give(rewards, FromList(rewards));
    SendTask(player, request.taskstdid);
    SendPoints(player);
  });
  lobby.On([](Player& player, const TCM_TASKDAILY_ONEKEY&) {
    Items all;
    // Tasks that still run or were claimed are passed over. The rewards are collected first and
    // given as one sum.
    for (const TaskBook::Task& task : TasksOfToday(player))
      if (kDaily.StatusOf(player, task) == kTaskWaits)
        std::ranges::copy(ClaimWithPoints(player, task.id), std::back_inserter(all));
    player.Give(Summed(all));
    SendAll(player);
  });
  lobby.On([](Player& player, const TCM_GET_PROGRESS_REWARD& request) {
    // kBoxes gets its list from OpenBoxes, so a box whose points aren't reached isn't in it.
    kBoxes.Take(player, request.reward_id);
    SendPoints(player);
  });
}
