/*
 * Handles the peak event's requests and messages: lease orders that pay for battles, a chain of
 * tasks, and the vehicles to lease, try or buy. What a player has done is kept in tallies keyed by
 * the run's begin, so a new run starts empty without a reset. Handlers get the run from NeedRun,
 * change the tallies and send the result, while SendPeak sends the whole state. OrdersOf writes to
 * the tallies as it reads them, so it matters when it is called.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "localserver/garage/Loans.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"
#include "rules/activities/LeasedBattles.h"
#include "rules/garage/VehicleItem.h"
#include "rules/lobby/Errors.h"
#include "tables/constants.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_PEAK_CHALLENGE;

namespace {

constexpr char kPeak[] = "peak";
constexpr std::int64_t kOrderEach = 2 * 3600;  // s

// For each run: the vehicle that players can buy, the one that they lease for single battles, and the one for a day.
struct Vehicles {
  std::uint32_t lasting, leased, forADay;
};
constexpr Vehicles kVehicles[] = {
    {110050, 110077, 110069}, {110051, 110073, 110072}, {110052, 110070, 110074}, {110053, 110076, 110075}};
// The clamp keeps VehiclesOf inside the array whatever the run's param is: 0 gives run 1 and 9
// gives run 4.
std::uint32_t Number(const Run& run) { return std::uint32_t(std::clamp(run.param, 1, int(std::size(kVehicles)))); }
const Vehicles& VehiclesOf(const Run& run) { return kVehicles[Number(run) - 1]; }

// ---- tasks

struct PeakTask {
  std::uint32_t id = 0, set = 0, day = 0, before = 0;
  std::string text;
  int needs = 0;
  Items gives;
};

// Reads data/server/peak.tsv.
struct PeakTasks {
  explicit PeakTasks(Lobby& lobby) {
    for (const DataRow& row : ServerRows(lobby, "peak.tsv")) {
      const auto number = [&](std::string_view column) { return std::uint32_t(row.Number(column)); };
      // Tasks form a chain within their set: the first row of a set has no predecessor, and each
      // other row points to the one above, which is still `all.back()` here. This relies on the
      // rows of a set standing together and in order in the data.
      const bool first = all.empty() || all.back().set != number("set");
      all.push_back({.id = number("id"),
                     .set = number("set"),
                     .day = number("day"),
                     .before = first ? 0 : all.back().id,
                     .text = row.Text("text"),
                     .needs = int(row.Number("needs")),
                     .gives = row.ItemList("gives")});
    }
  }
  std::vector<PeakTask> all;
};

std::vector<PeakTask> TasksOf(Lobby& lobby, const Run& run) {
  std::vector<PeakTask> tasks;
  // Two sets alternate: runs 1 and 3 get set 1, runs 2 and 4 get set 2. The order of the rows is
  // kept, which Accept needs to find the previous task.
  std::ranges::copy_if(lobby.Part<PeakTasks>().all, std::back_inserter(tasks),
                       [&](const PeakTask& task) { return task.set == 2 - Number(run) % 2; });
  return tasks;
}

std::optional<Run> RunOf(const Player& player) { return player.lobby.Part<Activities>().Now(player, kPeak); }
Counter Current(const Player& player, const Run& run) { return player.Tally("peak task", run.begin); }
TaskBook::Task BookTask(const PeakTask& task, const Run& run) {
  return {.id = task.id, .conditions = {task.needs}, .vehicle = VehiclesOf(run).leased, .period = run.begin};
}

// Only the task that the player has accepted counts.
std::vector<TaskBook::Task> Accepted(const Player& player) {
  const auto run = RunOf(player);
  const std::int64_t current = run ? std::int64_t(Current(player, *run)) : 0;
  if (!current) return {};
  for (const PeakTask& task : TasksOf(player.lobby, *run))
    if (task.id == current) return {BookTask(task, *run)};
  return {};
}
// Looks through all sets because it isn't told the run, so ids have to be unique across them: the
// first match wins. An unknown id gives no items.
Items RewardOf(const Player& player, std::uint32_t id) {
  const auto& all = player.lobby.Part<PeakTasks>().all;
  const auto task = std::ranges::find(all, id, &PeakTask::id);
  return task == all.end() ? Items{} : task->gives;
}
constexpr TaskBook kTasks{"peak", Accepted, RewardOf};

// Days are counted from the run's begin, not from midnight: 30 hours after it is day 2. Before the
// begin the result is 1.
std::uint32_t DayOf(const Run& run) {
  return std::uint32_t(std::max<std::int64_t>(0, (Clock::UnixTime() - run.begin) / Clock::kDay)) + 1;
}
bool AllDone(const Player& player, const Run& run) {  // their rewards can wait
  return std::ranges::all_of(TasksOf(player.lobby, run), [&](const PeakTask& task) {
    return kTasks.StatusOf(player, BookTask(task, run)) != kTaskRuns;
  });
}

// ---- lease orders: each pays for one battle. Players get one every two hours.

struct Orders {
  std::int64_t count = 0, next = 0;  // s until the next one
};
Counter BoughtOrders(const Player& player, const Run& run) { return player.Tally("peak orders bought", run.begin); }
std::int64_t OrdersPerPurchase(const StdOther& price) { return ReadNumber<int>(price.type_string).value_or(1); }
std::int64_t MostOrders() { return Constant(OtherRow::LeaseOrderLimit); }
// Brings the stored orders up to date and returns them. For example, with 1 order, a limit above 3
// and `since` five hours ago, two orders come: the count becomes 3, `since` moves on by four
// hours, and the next one is due in 3600 s. Moving it by whole intervals, and not to now, keeps
// the hour already waited.
Orders OrdersOf(const Player& player, const Run& run) {
  constexpr std::int64_t kAtFirst = 3;
  Counter count = player.Tally("peak orders", run.begin), since = player.Tally("peak orders since", run.begin);
  const std::int64_t now = Clock::UnixTime();
  const std::int64_t latest = std::max(now, run.begin);  // none come while the event is only announced
  if (!since) count = kAtFirst;
  if (!since || since > latest) since = latest;  // later: the clock was ahead
  // A purchase can lift the count above the limit. Taking the larger of the two keeps those
  // orders, while no free ones come on top.
  const std::int64_t most = std::max(MostOrders(), std::int64_t(count));
  const std::int64_t come = std::max<std::int64_t>(0, (now - since) / kOrderEach);
  if (come) {
    count = std::min(most, count + come);
    since += come * kOrderEach;
  }
  // With a full count no waiting time builds up: the two hours start over at each call, so they
  // run from the moment when orders are spent.
  if (count >= most) since = now;
  return {count, kOrderEach - (now - since)};
}
void SendOrders(const Player& player, const Run& run) {
  const Orders orders = OrdersOf(player, run);
  player.Send(
      TSM_LEASE_ORDER_CHG{.LeaseOrderCount = std::uint32_t(orders.count), .NextWaitSec = std::uint32_t(orders.next)});
}
// Players who stay on the server get an order as soon as it is due, not only after their next login.
void SendDueOrders(Lobby& lobby) {
  const auto run = lobby.Part<Activities>().Now(kPeak);
  if (!run || !run->IsOn()) return;
  lobby.ForAll([run = *run](const Player& player) {
    // Read before OrdersOf, which overwrites the tally: a difference means that orders have just
    // come, and only then is a message sent. Full players are skipped, as none can come.
    const std::int64_t before = player.Tally("peak orders", run.begin);
    if (before < MostOrders() && RunOf(player) && OrdersOf(player, run).count != before) SendOrders(player, run);
  });
}

// ---- messages

std::uint32_t PriceRow(const Player& player, const Run& run) {
  // Rows 1 to 4 are for players with open tasks, rows 5 to 8 for those who have done them all: run
  // 2 goes from row 2 to row 6.
  return Number(run) + (AllDone(player, run) ? std::uint32_t(std::size(kVehicles)) : 0);
}
TTask RecordOf(const Player& player, const PeakTask& task, const Run& run) {
  const TaskBook::Task entry = BookTask(task, run);
  const TaskStatus status = kTasks.StatusOf(player, entry);
  TTask record{.TaskID = task.id,
               .DayIdx = task.day,
               .Headline = task.text,
               .Des = task.text,
               .PreTaskID = task.before,
               .Progress = {{.ConditionID = std::uint32_t(task.needs),
                             .Progress = std::uint32_t(kTasks.Reached(player, entry, task.needs)),
                             .Show = 3}},
               .Isfinished = status != kTaskRuns,
               .Status = std::uint32_t(status)};
  const auto* needs = GetMetaData<StdTaskComplete>(task.needs);
  record.OnceAchieve = needs && !needs->superposition;
  for (const ItemCount& one : task.gives)
    record.Reward.push_back({.ItemID = std::uint32_t(one.id), .Count = std::uint32_t(one.count)});
  return record;
}

void SendPeak(const Player& player) {
  const auto run = RunOf(player);
  if (!run) return;
  const Vehicles& vehicles = VehiclesOf(*run);
  // Has to be read before OrdersOf stores the new count, as the difference goes out as
  // NewGetLeaseOrder. With 1 stored order and two more due, that is 2.
  const std::int64_t before = player.Tally("peak orders", run->begin);
  const Orders orders = OrdersOf(player, *run);
  TSM_ACTIVITY_INFO info{.ShowTime = std::uint64_t(run->shown),
                         .BeginTime = std::uint64_t(run->begin),
                         .RewardTime = std::uint64_t(run->end),
                         .EndTIme = std::uint64_t(run->showEnd),
                         .LeaseOrderCount = std::uint32_t(orders.count),
                         .NextWaitSec = std::uint32_t(orders.next),
                         .CountLimitVehicleID = vehicles.leased,
                         .PermanentVehicleID = VehicleItem(vehicles.lasting),
                         .CurrentTaskID = std::uint32_t(Current(player, *run)),
                         .NewGetLeaseOrder = std::uint32_t(std::max<std::int64_t>(0, orders.count - before)),
                         .TmpVehicleGetted = player.Tally("peak drive", run->begin) > 0,
                         .GroupID = PriceRow(player, *run),
                         .VehicleGetted = Garage::Find(player, vehicles.lasting).has_value()};
  for (const PeakTask& task : TasksOf(player.lobby, *run)) {
    info.OpenDay = std::max(info.OpenDay, task.day);
    info.TaskList.push_back(RecordOf(player, task, *run));
  }
  player.Send(std::move(info));
}

// Sends one task's progress and then its status. Nothing is sent for an id outside the current
// run's set or for a player without a run.
void SendTask(const Player& player, std::uint32_t id) {
  const auto run = RunOf(player);
  if (!run) return;
  for (const PeakTask& task : TasksOf(player.lobby, *run)) {
    if (task.id != id) continue;
    const TTask record = RecordOf(player, task, *run);
    player.Send(TSM_TASK_UPDATE_PROGRESS{
        .TaskID = id,
        .Progress = {{.ConditionID = record.Progress[0].ConditionID, .Progress = record.Progress[0].Progress}}});
    player.Send(TSM_TASK_UPDATE_STATUS{.TaskID = id, .Status = record.Status, .Isfinished = record.Isfinished});
  }
}

// ---- requests

Run NeedRun(const Player& player, bool plays) { return player.lobby.Part<Activities>().Need(player, kPeak, plays); }

void Accept(Player& player, const TCM_TASK_SELECT& request) {
  const Run run = NeedRun(player, true);
  const std::vector<PeakTask> tasks = TasksOf(player.lobby, run);
  const auto task = std::ranges::find(tasks, request.TaskID, &PeakTask::id);
  // The checks come before the first change, so a refused request leaves the tallies as they were.
  // The task's day must have come, and it may not be the current one: accepting that again would
  // wipe its progress.
  if (task == tasks.end() || task->day > DayOf(run) || Current(player, run) == task->id) throw Refused(eSign_NotNow);
  // `task[-1]` is the previous task of the set, which must be done, though its reward may still be
  // unclaimed. The first task has none, so the iterator test has to come first.
  if (task != tasks.begin() && kTasks.StatusOf(player, BookTask(task[-1], run)) == kTaskRuns)
    throw Refused(eSign_NotNow);
  const TaskBook::Task entry = BookTask(*task, run);
  if (kTasks.StatusOf(player, entry) != kTaskRuns) throw Refused(eSign_NotNow);
  kTasks.Restart(player, entry);  // only what is done from now on counts
  Current(player, run) = task->id;
  player.Send(TSM_TASK_CURRENT_TASK{.TaskID = task->id});
  SendTask(player, task->id);
}

void Claim(Player& player, const TCM_TASK_GET_REWARD& request) {
  const Run run = NeedRun(player, false);
  const std::vector<PeakTask> tasks = TasksOf(player.lobby, run);
  const auto task = std::ranges::find(tasks, request.TaskID, &PeakTask::id);
  if (task == tasks.end()) throw Refused(eSign_NotNow);
  const Items rewards = kTasks.Settle(player, {BookTask(*task, run)});
  if (rewards.empty()) throw Refused(eSign_NotNow);
  player.Give(rewards);
  Did(player, PROTO_TASKCOND::ETaskCondType_FinishedTask);
  SendTask(player, task->id);
}

void BuyOrders(Player& player) {
  const Run run = NeedRun(player, true);
  const auto* price = GetMetaData<StdOther>(OtherRow::LeaseOrderPrice);
  // OrdersOf also adds the orders that are due, before the purchase goes on top. The limit applies
  // to the count before the purchase: with a limit of 10, 9 orders and 5 per purchase make 14.
  if (!price || OrdersOf(player, run).count >= MostOrders()) throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(std::uint32_t(price->type_int)), std::int64_t(price->type_float)});
  // Both tallies grow by the same amount, since bought orders are a part of the total and not on
  // top of it. If Pay throws, neither has changed.
  player.Tally("peak orders", run.begin) += OrdersPerPurchase(*price);
  BoughtOrders(player, run) += OrdersPerPurchase(*price);
  SendOrders(player, run);
}

void Lease(Player& player, const TCM_USE_LEASE_ORDER& request) {
  const Run run = NeedRun(player, true);
  const std::uint32_t vehicle = VehiclesOf(run).leased;
  const auto owned = Garage::Find(player, vehicle);
  const std::int64_t room = MostLeased(vehicle) - (owned ? owned->uses : 0);
  // A request for too many battles is cut down, not refused: 5 asked for, 3 orders and room for 10
  // make 3 battles. OrdersOf must run before the subtraction below, so that orders already due are
  // in the tally.
  const std::int64_t battles = std::min({std::int64_t(request.UseCount), OrdersOf(player, run).count, room});
  if (battles < 1) throw Refused(eRoom_TooMuch);
  Counter orders = player.Tally("peak orders", run.begin), bought = BoughtOrders(player, run);
  orders -= battles;
  // With 5 orders of which 2 are bought, using 3 leaves both bought ones, and using 4 leaves 1.
  if (bought > orders) bought = std::int64_t(orders);  // the free ones are used first
  Garage::Lend(player, vehicle, 0, std::uint32_t(battles));
  SendOrders(player, run);
}

// The price of the orders that the player has bought and not used.
Items RefundOfOrders(const Player& player, const Run& run) {
  Counter bought = BoughtOrders(player, run);
  const auto* price = GetMetaData<StdOther>(OtherRow::LeaseOrderPrice);
  if (!price || bought <= 0) return {};
  // The price is for a whole purchase, so it is shared out: at 100 for 5 orders, 3 unused ones
  // give 60. The division comes last because it rounds down.
  const auto gold = std::int64_t(price->type_float) * bought / OrdersPerPurchase(*price);
  bought = 0;
  return {{MoneyItem(std::uint32_t(price->type_int)), gold}};
}

void DriveForADay(Player& player) {
  const Run run = NeedRun(player, false);
  const auto* window = GetMetaData<StdOther>(OtherRow::PeakVehicleWindow);
  Counter had = player.Tally("peak drive", run.begin);
  // Granted once in each run, and only within the first `type_int` seconds after its begin.
  if (had || !window || Clock::UnixTime() >= run.begin + window->type_int) throw Refused(eSign_NotNow);
  ++had;
  const std::uint32_t vehicle = VehiclesOf(run).forADay;
  Garage::Lend(player, vehicle, std::uint32_t(Clock::kDay), 0);
  player.Send(TSM_CM_GET_TMP_VEHICLE_OK{.VehicleID = vehicle, .Time = std::uint32_t(Clock::kDay)});
}

void BuyVehicle(Player& player) {
  const Run run = NeedRun(player, false);
  const std::uint32_t vehicle = VehiclesOf(run).lasting;
  // The row is chosen at the time of the request, so finishing the last task lowers the price at
  // once, even with rewards unclaimed.
  const auto* price = GetMetaData<StdTopChallenge>(PriceRow(player, run));
  if (!price || Garage::Find(player, vehicle)) throw Refused(eGarage_HasIt);
  if (price->Currency <= 0) throw Refused(eRoom_NotForSale);  // it costs play money
  player.Pay({MoneyItem(std::uint32_t(price->Currency)), price->Parameter});
  Garage::Add(player, vehicle);
  player.Send(TSM_BUY_VEHICLE{.VehicleGetted = true});
}

}  // namespace

// The peak event: a vehicle that players lease for single battles, with new tasks each day. Players who have completed
// all tasks can buy it for half the price.
void PeakFeature(Lobby& lobby) {
  lobby.Part<PeakTasks>();  // reports wrong lines now
  constexpr auto kArea = PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE;
  Activities& events = lobby.Part<Activities>();
  events.On(
      kPeak,
      {.ended = [&lobby](const Run&) { lobby.ForAll([](const Player& player) { player.Send(kArea, SM_CLOSE); }); },
       .unclaimed =
           [&lobby](const Player& player, const Run& run) {
             // Works from the run that is passed in, whose begin leads to its tallies. The whole
             // set is settled, not just the current task, since earlier ones may be done and
             // unclaimed.
             std::vector<TaskBook::Task> all;
             for (const PeakTask& task : TasksOf(lobby, run)) all.push_back(BookTask(task, run));
             Items rest = kTasks.Settle(player, all);
             std::ranges::copy(RefundOfOrders(player, run), std::back_inserter(rest));
             return rest;
           }});
  events.OnSend(SendPeak);
  lobby.OnNewDay(SendPeak);
  lobby.schedule.Every(1, [&lobby] { SendDueOrders(lobby); });
  lobby.Part<TaskCounts>().Follow(kTasks, [](Player& player, const std::vector<std::uint32_t>& moved, auto*) {
    for (const std::uint32_t task : moved) SendTask(player, task);
    if (const auto run = RunOf(player); run && AllDone(player, *run)) SendPeak(player);  // the vehicle costs less now
  });
  lobby.On(Accept);
  lobby.On(Claim);
  lobby.On(Lease);
  lobby.On(kArea, CM_BUY_LEASE_ORDER, BuyOrders);
  lobby.On(kArea, CM_GET_TMP_VEHICLE, DriveForADay);
  lobby.On(kArea, CM_BUY_VEHICLE, BuyVehicle);
}
