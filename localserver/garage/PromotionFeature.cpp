#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "rules/garage/Promotions.h"
#include "tables/helpers.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKVECHILEPROMOTE;

namespace {

enum PromotionStatus : std::uint32_t { kTaskRuns, kTaskWaits, kTaskRewarded };

bool IsPromotionRewarded(const Player& player, int task) {
  return !player.db.Rows<int>("SELECT 1 FROM promotion WHERE role = ? AND task = ?", player.role, task).empty();
}
Promotions::Rewarded PromotionRewards(const Player& player) {
  return [&player](int task) { return IsPromotionRewarded(player, task); };
}

TaskCounts::Task PromotionCount(const StdVechilePromote& step, const StdVechilePromotieTask& task) {
  return {
      .name = "promotion " + std::to_string(task.id), .condition = task.task, .vehicle = std::uint32_t(step.vchicleid)};
}

// Those that he works on: with a vehicle that he has, and which isn't promoted yet.
std::vector<TaskCounts::Task> OpenPromotionTasks(const Player& player) {
  std::vector<TaskCounts::Task> open;
  for (const StdVechilePromote& step : GetMetaDataMap<StdVechilePromote>()) {
    if (!step.taskset || !Garage::Find(player, std::uint32_t(step.vchicleid))) continue;
    for (const auto* task : Promotions::TasksOf(step))
      if (!IsPromotionRewarded(player, task->id) && Promotions::IsOpen(*task, PromotionRewards(player)))
        open.push_back(PromotionCount(step, *task));
  }
  return open;
}

stTask PromotionRecord(const Player& player, const StdVechilePromote& step, const StdVechilePromotieTask& task) {
  stTask record{.taskstdid = std::uint32_t(task.id)};
  if (!task.promote) {
    const TaskCounts& counts = player.lobby.Part<TaskCounts>();
    const TaskCounts::Task count = PromotionCount(step, task);
    record.progress.push_back(
        {.conditionid = std::uint32_t(task.task), .progressval = std::uint32_t(counts.Of(player, count))});
    if (counts.Done(player, count)) record.status = kTaskWaits;
  }
  if (IsPromotionRewarded(player, task.id)) record.status = kTaskRewarded;
  return record;
}

void TellPromotions(const Player& player) {
  TSM_TASKVECHILEPROMOTE_LIST list;
  for (const StdVechilePromote& step : GetMetaDataMap<StdVechilePromote>()) {
    for (const auto* task : Promotions::TasksOf(step)) list.task.push_back(PromotionRecord(player, step, *task));
    if (const auto* last = Promotions::LastOf(step)) list.task.push_back(PromotionRecord(player, step, *last));
  }
  player.Send(std::move(list));
}

void RewardPromotion(const Player& player, const StdVechilePromote& step, const StdVechilePromotieTask& task) {
  player.db.Run("INSERT INTO promotion VALUES (?, ?)", player.role, task.id);
  TSM_TASKVECHILEPROMOTE_UPDATE update;
  update.task.Make() = PromotionRecord(player, step, task);
  player.Send(std::move(update));
  player.Give(ReadPairs(task, "item{}", "number{}", PairRule::StopAtEmptyId));
}

void TakePromotionReward(Player& player, const TCM_TASKVECHILEPROMOTE_GETREWARD& wish) {
  const auto* task = GetMetaData<StdVechilePromotieTask>(wish.taskstdid);
  if (!task) throw Refused(eRoom_NotForSale);
  if (task->promote) return;  // comes with the promotion itself
  const auto& steps = GetMetaDataMap<StdVechilePromote>();
  const auto step =
      std::ranges::find_if(steps, [&](const StdVechilePromote& row) { return row.taskset == task->taskset; });
  if (step == steps.end() || !Garage::Find(player, std::uint32_t((*step).vchicleid)))
    throw Refused(eRoom_NotYourVehicle);
  if (!Promotions::IsOpen(*task, PromotionRewards(player)) ||
      PromotionRecord(player, *step, *task).status != kTaskWaits)
    throw Refused(eRoom_NotForSale);
  RewardPromotion(player, *step, *task);
}

// The reward and the vehicle come together, or neither does.
void PromoteVehicle(Player& player, const TCM_TASKVECHILEPROMOTE& wish) {
  const auto* step = GetMetaData<StdVechilePromote>(wish.VechilePromoteId);
  const auto* next = step ? Promotions::NextOf(*step) : nullptr;
  if (!next) throw Refused(eRoom_NotForSale);
  if (!Garage::Find(player, std::uint32_t(step->vchicleid))) throw Refused(eRoom_NotYourVehicle);
  if (!Promotions::IsDue(*step, PromotionRewards(player))) throw Refused(eRoom_NotForSale);
  RewardPromotion(player, *step, *Promotions::LastOf(*step));
  const auto vehicle = std::uint32_t(next->vchicleid);
  if (!Garage::Add(player, vehicle)) {  // a gift has brought it already
    const auto* row = GetMetaData<StdVehicle>(vehicle);
    player.Give({{row->VehicleTransformID, row->VehicleTransformNub}});
  }
  player.Send(TSM_TASKVECHILEPROMOTE{.VehicleID = vehicle});
}

}  // namespace

// Who does enough with a vehicle gets a better one of its family, and keeps the old one.
void PromotionFeature(Lobby& lobby) {
  lobby.Tables("promotion", {"CREATE TABLE promotion (role INTEGER, task INTEGER, PRIMARY KEY (role, task))"});
  lobby.OnEnter(TellPromotions);
  lobby.On(TakePromotionReward);
  lobby.On(PromoteVehicle);
  lobby.Part<TaskCounts>().Add(
      {.open = OpenPromotionTasks, .moved = [](Player& player, BattleResult::Of*) { TellPromotions(player); }});
  // "@promotion 110027" does all tasks of that vehicle.
  lobby.Cheat("promotion", [](Player& player, const Lobby::Words& words) -> std::string {
    const auto* step = Promotions::StepOf(words.Number(0));
    if (!step || !Promotions::LastOf(*step)) return "a vehicle that can be promoted";
    for (const auto* task : Promotions::TasksOf(*step))
      if (!IsPromotionRewarded(player, task->id)) RewardPromotion(player, *step, *task);
    return "done";
  });
}
