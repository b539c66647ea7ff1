/*
 * Holds the challenge event as the server describes it and answers what the player may do now:
 * play, accept a task, try the vehicle or lease battles. The full TSM_ACTIVITY_INFO replaces the
 * state, and the other Take overloads then patch the lease orders or single tasks by id. Every
 * Take leads to changed(), the full one through the overload for orders. Time limits are checked
 * against the server's clock at each call, so they take effect without a message.
 */
#include "state/activities/challenge/ChallengeActivityManger.h"

#include "base/Clock.h"
#include "base/Split.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/activities/LeasedBattles.h"
#include "rules/activities/TaskStatus.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_PEAK_CHALLENGE;

bool ChallengeActivityManger::IsOpen() const {
  // An EndTIme of 0 means not open. The event can outlast CanPlay, which stops at RewardTime,
  // whenever EndTIme is later.
  return !closed && EndTIme && GlobalDatas::Datas().CurServerTime() <= std::max(RewardTime, EndTIme);
}
bool ChallengeActivityManger::CanPlay() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return !closed && now >= BeginTime && now < RewardTime;
}
// Other servers may lend the same vehicle for a trial: players can buy it meanwhile.
bool ChallengeActivityManger::HasVehicle() const {
  if (IsGetVehicled) return true;
  const auto vehicle = VehicleDatas::Ins().GetVehicleById(int(PermanentStdVehicleID));
  // A due time or a use count marks a vehicle that is only lent, so it doesn't count as the
  // player's own.
  return vehicle && vehicle->IsOwn() && !vehicle->ServerDataVehicle()->DueTime &&
         !vehicle->ServerDataVehicle()->UseCount;
}
std::uint32_t ChallengeActivityManger::Today() const {
  // Counts full days since the start, plus 1: the first day is 1, and exactly one kDay after the
  // start it becomes 2. Before the start the maximum keeps it at 1.
  return std::uint32_t(std::max<std::int64_t>(0, GlobalDatas::Datas().CurServerTime() - BeginTime) / Clock::kDay) + 1;
}

const TTask* ChallengeActivityManger::CurChallengeTask() const {
  const auto found = std::ranges::find(AllTaskList, CurrentTaskID, &TTask::TaskID);
  // The id alone isn't enough: a task that no longer runs gives null.
  return found == AllTaskList.end() || found->Status != kTaskRuns ? nullptr : &*found;
}

std::vector<TTask> ChallengeActivityManger::DayInTask(std::uint32_t day) const {
  std::vector<TTask> tasks;
  std::ranges::copy_if(AllTaskList, std::back_inserter(tasks), [day](const TTask& task) { return task.DayIdx == day; });
  return tasks;
}
int ChallengeActivityManger::DoneOf(std::uint32_t day) const {
  return int(std::ranges::count_if(AllTaskList, [day](const TTask& task) {
    // Either field is enough, so a task with Isfinished set still counts while its status is
    // running.
    return task.DayIdx == day && (task.Isfinished || task.Status != kTaskRuns);
  }));
}
bool ChallengeActivityManger::IsDayOpen(std::uint32_t day) const {
  // Day 1 has no condition. Later days need both the date and all tasks of the day before; a day
  // without tasks doesn't block the next, since 0 equals 0.
  return day == 1 || (day <= Today() && std::cmp_equal(DoneOf(day - 1), DayInTask(day - 1).size()));
}
bool ChallengeActivityManger::CanAccept(const TTask& task) const {
  const auto before = std::ranges::find(AllTaskList, task.PreTaskID, &TTask::TaskID);
  // A repeatable task can be accepted again only after its reward is claimed, not while the reward
  // waits. A PreTaskID that matches no task counts as no prerequisite.
  const bool open = task.Status == kTaskRuns || (task.Status == kTaskClaimed && task.Repeatable == 1);
  return CanPlay() && open && task.DayIdx <= Today() &&
         (before == AllTaskList.end() || before->Isfinished || before->Status != kTaskRuns);
}
std::vector<std::string> ChallengeActivityManger::ConditionsOf(const TTask& task) {
  std::vector<std::string> texts;
  // Empty lines are kept so that each text stays at the index of its progress entry. The resize
  // below adds empty texts where lines are missing: 2 lines and 3 entries give 3 texts.
  ForEachPart(task.Des, "\n", [&](std::string_view line) { texts.push_back(line.empty() ? "" : L(line)); });
  texts.resize(std::max(texts.size(), task.Progress.size()));
  return texts;
}
std::string ChallengeActivityManger::InBattle(std::string_view condition) {
  constexpr std::string_view kColon = "：";
  // Keeps what lies between the first two colons: both "A：B：C" and "A：B" give "B", and a text
  // without a colon stays whole. The colon is full-width and takes several bytes, so its size is
  // added rather than 1.
  if (const auto colon = condition.find(kColon); colon != condition.npos)
    condition = condition.substr(colon + kColon.size());
  return std::string(condition.substr(0, condition.find(kColon)));
}
std::int64_t ChallengeActivityManger::TrialEnds() const {
  const auto* window = GetMetaData<StdOther>(OtherRow::PeakVehicleWindow);  // seconds from the event's start
  // Without the table row the trial ends as it begins, so MayTryVehicle is false throughout.
  return BeginTime + (window ? window->type_int : 0);
}
// Not before the start: the day would be over before the first task.
bool ChallengeActivityManger::MayTryVehicle() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return !HasVehicle() && !LimitTmpVehicleGeted && BeginTime <= now && now < TrialEnds();
}

std::int64_t ChallengeActivityManger::BattlesLeft() const {
  const auto leased = VehicleDatas::Ins().GetVehicleById(int(CountLimitStdVehicleID));
  return leased && leased->ServerDataVehicle() ? leased->ServerDataVehicle()->UseCount : 0;
}
std::int64_t ChallengeActivityManger::CanLease() const {
  // Limited by the orders and by the room left for battles: 5 orders, a maximum of 10 and 8
  // battles left allow 2.
  return std::min<std::int64_t>(LeaseOrderCount, MostLeased(CountLimitStdVehicleID) - BattlesLeft());
}

bool ChallengeActivityManger::JudeCanRewardAllTasks() const {
  return std::ranges::count(AllTaskList, std::uint32_t(kTaskWaits), &TTask::Status) > 0;
}

void ChallengeActivityManger::Take(const TSM_ACTIVITY_INFO& info) {
  closed = false;
  BeginTime = std::int64_t(info.BeginTime);
  RewardTime = std::int64_t(info.RewardTime);
  EndTIme = std::int64_t(info.EndTIme);
  CountLimitStdVehicleID = info.CountLimitVehicleID;
  const auto* item = GetMetaData<StdItem>(info.PermanentVehicleID);
  // The message has an item id, while HasVehicle needs a vehicle id. An item that doesn't turn
  // into a vehicle gives 0.
  PermanentStdVehicleID = TurnsInto(item, PROTO_ITEMPACK::ItemType_Vehicle) ? std::uint32_t(item->item_to_param2) : 0;
  IsGetVehicled = info.VehicleGetted;
  LimitTmpVehicleGeted = info.TmpVehicleGetted;
  TaskGroupID = info.GroupID;
  szVehicleID = info.szRechargeID;
  CurrentTaskID = info.CurrentTaskID;
  constexpr std::uint32_t kMostDays = 31;
  Days = std::min(info.OpenDay, kMostDays);
  AllTaskList.assign(info.TaskList.begin(), info.TaskList.end());
  // Set before the call below, which then sees no increase. Otherwise orders already included in
  // NewGetLeaseOrder would be added to it again.
  LeaseOrderCount = info.LeaseOrderCount;
  NewGetLeaseOrder = info.NewGetLeaseOrder;
  Take(TSM_LEASE_ORDER_CHG{.LeaseOrderCount = info.LeaseOrderCount, .NextWaitSec = info.NextWaitSec});
}
void ChallengeActivityManger::Take(const TSM_LEASE_ORDER_CHG& orders) {
  // Needs the old count, so it comes before the assignment. Going from 3 to 5 adds 2 new orders; a
  // drop from 5 to 4 adds none.
  if (orders.LeaseOrderCount > LeaseOrderCount) NewGetLeaseOrder += orders.LeaseOrderCount - LeaseOrderCount;
  LeaseOrderCount = orders.LeaseOrderCount;
  // The wait is relative to the message, so it is stored as a point in time that a countdown can
  // use later.
  nextOrder = Clock::Now() + orders.NextWaitSec;
  changed();
}
void ChallengeActivityManger::Take(const TSM_TASK_UPDATE_PROGRESS& update) {
  // Conditions are matched by id, not by position, and those the update doesn't mention keep their
  // progress.
  for (TTask& task : AllTaskList)
    if (task.TaskID == update.TaskID)
      for (auto& condition : task.Progress)
        for (const auto& now : update.Progress)
          if (condition.ConditionID == now.ConditionID) condition.Progress = now.Progress;
  changed();
}
void ChallengeActivityManger::Take(const TSM_TASK_UPDATE_STATUS& update) {
  for (TTask& task : AllTaskList)
    if (task.TaskID == update.TaskID) {
      task.Status = update.Status;
      task.Isfinished = update.Isfinished;
    }
  // A task that can be done again has to be accepted again.
  if (update.TaskID == CurrentTaskID && update.Status != kTaskRuns) CurrentTaskID = 0;
  changed();
}
