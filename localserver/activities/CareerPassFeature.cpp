/*
 * Runs the tasks of the career pass: lists them from the StdRecordTask table, tells the game their
 * state, and turns finished ones into items and pass experience. kCareerTasks holds the task side
 * and Passes the levels, and a claim touches both: ClaimCareerTasks takes the reward from the
 * first and hands the experience to the second. Claims by request go through ClaimCareerTasks,
 * while EndCareerTasks is the hook in kCareerTasks for rewards left waiting when a period ends.
 * Weekly tasks pay out only with honour, which the callers of ClaimCareerTasks must check
 * beforehand.
 */
#include "localserver/activities/Passes.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;

namespace {

constexpr PassKind kCareerPass = PassKind::Career;

// Weekly tasks need honour; the others restart each day.
bool IsWeekly(std::uint32_t task) { return GetMetaData<StdRecordTask>(task)->BattlePassTaskType == 1; }

// Each row becomes a task with a single condition. IsWeekly picks the period, so a row with
// BattlePassTaskType 1 gets Period::Week and one with another value gets Period::Day.
std::vector<TaskBook::Task> AllCareerTasks(const Player&) {
  std::vector<TaskBook::Task> tasks;
  for (const StdRecordTask& row : GetMetaDataMap<StdRecordTask>())
    tasks.push_back({.id = std::uint32_t(row.ID),
                     .conditions = {row.Taskid},
                     .period = IsWeekly(std::uint32_t(row.ID)) ? Period::Week : Period::Day});
  return tasks;
}
// Declared ahead because kCareerTasks takes its address while its body uses kCareerTasks.
Items EndCareerTasks(const Player& player);
constexpr TaskBook kCareerTasks{"career", AllCareerTasks,
                                [](const Player&, std::uint32_t id) {
                                  return ReadPairs(*GetMetaData<StdRecordTask>(id), "Reward{}", "RewardNum{}",
                                                   PairRule::SkipEmptyIds);
                                },
                                EndCareerTasks, "ID_SourceName_95"};

void SendCareerTasks(const Player& player) {
  player.Send(PROTO_CAREER::TSM_CAREER_TASK_LIST{.TaskList = kCareerTasks.Records<PROTO_CAREER::stTask>(player)});
}
void SendCareerTask(const Player& player, std::uint32_t id) {
  PROTO_CAREER::TSM_CAREER_TASK_UPDATE message;
  kCareerTasks.Fill(player, *kCareerTasks.Find(player, id), message.Task.Make());
  player.Send(std::move(message));
}

void ClaimCareerTasks(const Player& player, const std::vector<std::uint32_t>& tasks) {
  const Passes& passes = player.lobby.Part<Passes>();
  Items rewards;
  std::int64_t exp = 0;
  for (const std::uint32_t id : tasks) {
    std::ranges::copy(kCareerTasks.Claim(player, id), std::back_inserter(rewards));
    exp += GetMetaData<StdRecordTask>(id)->BattlePassExp;
  }
  // With an empty list the loop above does nothing, so a claim of everything with nothing waiting
  // ends here in a refusal instead of an empty gift.
  if (tasks.empty()) throw Refused(eSign_NotNow);
  // Summed over all tasks first, so claiming several tasks leads to one gift.
  if (!rewards.empty()) player.Give(Summed(rewards));
  for (const std::uint32_t id : tasks) SendCareerTask(player, id);
  passes.Gain(player, kCareerPass, exp);
}

// Completed tasks that the player hasn't claimed count at the end of their day or week, or of the season, whose honour
// the weekly ones need.
Items EndCareerTasks(const Player& player) {
  const Passes& passes = player.lobby.Part<Passes>();
  if (!player.MayUse(FunctionType::CareerWarMakes)) return {};
  const bool honour = passes.Of(player, kCareerPass).honour;
  Items rewards;
  std::int64_t exp = 0;
  // Each task is settled by itself, so that experience is added just for those that pass the test
  // below.
  for (const TaskBook::Task& task : AllCareerTasks(player)) {
    // The end of the month closes daily and weekly tasks alike, even in the middle of a week.
    const bool ends = UnclaimedRewards::Ends(player, task.period) || UnclaimedRewards::Ends(player, Period::Month);
    if (!ends || (IsWeekly(task.id) && !honour) || kCareerTasks.StatusOf(player, task) != kTaskWaits) continue;
    std::ranges::copy(kCareerTasks.Settle(player, {task}), std::back_inserter(rewards));
    exp += GetMetaData<StdRecordTask>(task.id)->BattlePassExp;
  }
  if (exp) passes.Gain(player, kCareerPass, exp);
  return rewards;
}

}  // namespace

// The career pass, with its tasks. Its levels are sold in BattlePassFeature.cpp.
void CareerPassFeature(Lobby& lobby) {
  using namespace PROTO_CAREER;
  namespace Levels = PROTO_TASK_BATTLEPASS;
  Passes& passes = lobby.Part<Passes>();
  const auto send = [&passes](Player& player) {
    passes.Send(player, kCareerPass);
    SendCareerTasks(player);
  };
  lobby.OnEnter(send);  // games only ask for them once, and may have missed changes while the connection was lost
  lobby.OnNewDay(send);
  lobby.Part<TaskCounts>().Follow(kCareerTasks, [](Player& player, const std::vector<std::uint32_t>& tasks, auto*) {
    for (const std::uint32_t id : tasks) SendCareerTask(player, id);
  });
  lobby.On([&passes](Player& player, const Levels::TCM_TASK_BATTLEPASS&) { passes.Send(player, kCareerPass); });
  lobby.On([&passes](Player& player, const Levels::TCM_REWARD& request) {
    passes.Claim(player, kCareerPass, request.id_list);
  });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_CAREER, CM_CAREER_TASK_REQUEST, [](Player& player) { SendCareerTasks(player); });
  lobby.On([&passes](Player& player, const TCM_CAREER_TASK_REWARD& request) {
    Passes::Need(player, kCareerPass);
    // The row is looked up first because IsWeekly dereferences it without a check.
    if (!GetMetaData<StdRecordTask>(request.TaskID) ||
        (IsWeekly(request.TaskID) && !passes.Of(player, kCareerPass).honour))
      throw Refused(eSign_NotNow);
    ClaimCareerTasks(player, {request.TaskID});
  });
  lobby.On([&passes](Player& player, const TCM_CAREER_ONEKEY&) {
    Passes::Need(player, kCareerPass);
    const bool honour = passes.Of(player, kCareerPass).honour;
    // Weekly tasks without honour are passed over here rather than refused, so the daily ones can
    // still be claimed.
    std::vector<std::uint32_t> waiting;
    for (const TaskBook::Task& task : AllCareerTasks(player))
      if ((honour || !IsWeekly(task.id)) && kCareerTasks.StatusOf(player, task) == kTaskWaits)
        waiting.push_back(task.id);
    ClaimCareerTasks(player, waiting);
  });
}
