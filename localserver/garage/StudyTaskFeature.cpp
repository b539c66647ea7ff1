/*
 * Runs daily tasks for each vehicle that can be studied. A task goes from ENotGet to EAlreadyGet
 * when accepted, then to EComplete and, once claimed, to EGetReward; cancelling leads back to
 * ENotGet. Rows carry the day on which they were written, and reads take only today's, so a new
 * day starts with no tasks until SendStudyTasks draws some. Rewards left unclaimed from earlier
 * days go out by mail before their rows can be overwritten. Progress itself is kept by the task
 * counts, which kAcceptedStudyTasks connects to these rows.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Study.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_TASK_VEHICLE_STUDY.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using StudyTaskRecord = PROTO_TASK_VEHICLE_STUDY::TTask;

namespace {

// The slots 1, 2 and 3 that SendStudyTasks draws have to agree with kStudyTasks.
constexpr int kStudyTasks = 3, kFreshTasksPrice = 2000;  // silver; one change a day is free
constexpr ItemCount kFieldNotes{6301, 12};               // for each task

// One row of study_task in memory, without its role and day.
struct StudyTask {
  std::uint32_t vehicle = 0, slot = 0, id = 0;  // id: in StdVehicleStudyTask, and of its condition
  PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status{};
  // Describes the task for counting. Vehicle and slot together form the id: vehicle 110061 with
  // slot 2 gives 1100612. That stays unique as long as slots are below 10.
  TaskBook::Task Count() const {
    return {.id = vehicle * 10 + slot, .conditions = {int(id)}, .vehicle = vehicle, .period = Period::Day};
  }
};

// Writes the row with today's date over whatever the slot held before, even a task from an earlier
// day.
void StoreStudyTask(const Player& player, const StudyTask& task) {
  player.db.Run("INSERT OR REPLACE INTO study_task VALUES (?, ?, ?, ?, ?, ?)", player.role, task.vehicle, task.slot,
                task.id, task.status, player.lobby.Day());
}

// Empty if no tasks have been drawn for this vehicle today, even if rows of earlier days remain.
std::vector<StudyTask> StudyTasksOf(const Player& player, std::uint32_t vehicle) {
  std::vector<StudyTask> tasks;
  for (const auto& [slot, id, status] :
       player.db.Rows<std::uint32_t, std::uint32_t, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus>(
           "SELECT slot, task, status FROM study_task WHERE role = ? AND vehicle = ? AND day = ? ORDER BY slot",
           player.role, vehicle, player.lobby.Day()))
    tasks.push_back({vehicle, slot, id, status});
  return tasks;
}

// Goes by the stored status. A task whose count is full but which FinishStudyTasks hasn't handled
// yet is still found under EAlreadyGet.
std::vector<StudyTask> StudyTasksToday(const Player& player, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status) {
  std::vector<StudyTask> tasks;
  for (const auto vehicle : player.db.Rows<std::uint32_t>(
           "SELECT DISTINCT vehicle FROM study_task WHERE role = ? AND day = ?", player.role, player.lobby.Day()))
    for (const StudyTask& task : StudyTasksOf(player, vehicle))
      if (task.status == status) tasks.push_back(task);
  return tasks;
}

// The tasks that still have to be counted: accepted today and not yet stored as complete.
std::vector<TaskBook::Task> AcceptedStudyTasks(const Player& player) {
  std::vector<TaskBook::Task> accepted;
  for (const StudyTask& task : StudyTasksToday(player, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet))
    accepted.push_back(task.Count());
  return accepted;
}
constexpr TaskBook kAcceptedStudyTasks{"study", AcceptedStudyTasks,
                                       [](const Player&, std::uint32_t) { return Items{kFieldNotes}; }, nullptr,
                                       "ID_VehicleStudy"};

// Mails the rewards of tasks that were completed on earlier days and not claimed.
void MailOldRewards(const Player& player) {
  // The number of deleted rows is the number of rewards, so a second call finds nothing and sends
  // no second mail. Two old tasks make one mail with 2 * 12 = 24 notes.
  const int count = player.db.Run("DELETE FROM study_task WHERE role = ? AND status = ? AND day < ?", player.role,
                                  PROTO_TASK_VEHICLE_STUDY::EComplete, player.lobby.Day());
  if (count > 0)
    player.lobby.Part<Mails>().Send(player.role,
                                    {.template_ = kStudyMail, .items = {{kFieldNotes.id, kFieldNotes.count * count}}});
}

// Fills these slots with tasks that the player doesn't have now.
void DrawStudyTasks(const Player& player, std::uint32_t vehicle, const std::vector<std::uint32_t>& slots) {
  MailOldRewards(player);  // they would be overwritten
  std::vector<std::uint32_t> free;
  // Includes the tasks that are about to be replaced, so a change can't bring the same one back.
  const auto now = StudyTasksOf(player, vehicle);
  for (const StdVehicleStudyTask& row : GetMetaDataMap<StdVehicleStudyTask>())
    if (std::ranges::find(now, std::uint32_t(row.ID), &StudyTask::id) == now.end())
      free.push_back(std::uint32_t(row.ID));
  std::ranges::shuffle(free, player.lobby.Random);
  // Slots and shuffled tasks are paired in order: slots 1 and 3 take the first two tasks. If too
  // few are free, the remaining slots stay as they are.
  for (std::size_t i = 0; i < slots.size() && i < free.size(); ++i)
    StoreStudyTask(player, {vehicle, slots[i], free[i], PROTO_TASK_VEHICLE_STUDY::ENotGet});
}

// Builds what the client sees of a task. Its status can be ahead of the stored one: an accepted
// task whose count is full is already shown as complete.
StudyTaskRecord RecordOf(const Player& player, const StudyTask& task) {
  const bool waits = task.status == PROTO_TASK_VEHICLE_STUDY::EAlreadyGet &&
                     kAcceptedStudyTasks.StatusOf(player, task.Count()) == kTaskWaits;
  // A task that isn't accepted shows a progress of 0, whatever its counter holds from an earlier
  // attempt.
  const bool counts = task.status != PROTO_TASK_VEHICLE_STUDY::ENotGet;
  StudyTaskRecord record{
      .task_id = task.id,
      .task_index = task.slot,
      .task_status = waits ? PROTO_TASK_VEHICLE_STUDY::EComplete : task.status,
      .task_progress = std::uint32_t(counts ? kAcceptedStudyTasks.Reached(player, task.Count(), int(task.id)) : 0)};
  if (const auto* asks = GetMetaData<StdTaskComplete>(task.id))
    record.task_params = {task.vehicle, std::uint32_t(asks->ConditionP1)};
  record.task_reward.push_back(
      {.item_id = std::uint32_t(kFieldNotes.id), .item_num = std::uint32_t(kFieldNotes.count)});
  return record;
}

void SendStudyTasks(const Player& player, std::uint32_t vehicle) {
  // The first look at a vehicle on a new day draws its tasks, so this function may write before it
  // sends.
  if (StudyTasksOf(player, vehicle).empty()) DrawStudyTasks(player, vehicle, {1, 2, 3});
  PROTO_TASK_VEHICLE_STUDY::TSM_TASK_INFO list{.vehicle_std_id = vehicle};
  std::uint32_t rewarded = 0;
  for (const StudyTask& task : StudyTasksOf(player, vehicle)) {
    list.task_list.push_back(RecordOf(player, task));
    // The comparison adds 1 for each claimed task.
    rewarded += task.status == PROTO_TASK_VEHICLE_STUDY::EGetReward;
  }
  player.Send(std::move(list));
  // The tally isn't kept by vehicle, so a change for one vehicle uses up the free change for all
  // of them.
  const bool free = player.Tally("study.changes", Period::Day) == 0;
  player.Send(PROTO_TASK_VEHICLE_STUDY::TSM_TASK_OTHER_INFO{
      .complete_count = rewarded,
      .total_count = kStudyTasks,
      .refresh_left_second = std::uint32_t(Midnight(1) - Clock::UnixTime()),
      .refresh_cost_type = PROTO_ITEMPACK::CurrencyType_Silver,
      .refresh_cost_num = std::uint32_t(free ? 0 : kFreshTasksPrice)});
}

// Today's task with this id, if it is in this state. Refused otherwise.
StudyTask FindStudyTask(const Player& player, std::uint32_t vehicle, std::uint32_t id,
                        PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status) {
  NeedStudied(player, vehicle);
  // Compares the status that RecordOf shows, not the stored one. So a full task can be claimed
  // before it is stored as complete, and can no longer be cancelled.
  for (const StudyTask& task : StudyTasksOf(player, vehicle))
    if (task.id == id && RecordOf(player, task).task_status == status) return task;
  throw Refused(eRoom_NotForSale);
}

// Stores the new status, then sends the changed task and after it the whole list with the totals.
// The task is a copy, so the caller's one keeps its old status.
void SetStudyTask(const Player& player, StudyTask task, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status) {
  task.status = status;
  StoreStudyTask(player, task);
  player.Send(
      PROTO_TASK_VEHICLE_STUDY::TSM_TASK_UPDATE{.vehicle_std_id = task.vehicle, .task_list = RecordOf(player, task)});
  SendStudyTasks(player, task.vehicle);
}

void AcceptStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_GET_TASK& request) {
  const StudyTask task =
      FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::ENotGet);
  // Has to come before the status changes, because SetStudyTask already sends the progress, which
  // must not include anything from before the acceptance.
  kAcceptedStudyTasks.Restart(player, task.Count());
  SetStudyTask(player, task, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet);
}
// The task stays in its slot, where it can be accepted again from zero or replaced by a change.
void CancelStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_CANCEL_TASK& request) {
  SetStudyTask(player,
               FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet),
               PROTO_TASK_VEHICLE_STUDY::ENotGet);
}
void RewardStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_GET_REWARD& request) {
  // The status is stored before the notes are given, so a repeated request no longer finds the
  // task complete and is refused.
  SetStudyTask(player,
               FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::EComplete),
               PROTO_TASK_VEHICLE_STUDY::EGetReward);
  player.Give(kFieldNotes);
  Did(player, PROTO_TASKCOND::ETaskCondType_FinishedTask);
}

// Replaces the tasks that the player hasn't accepted.
void ChangeStudyTasks(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_REFRESH_TASK& request) {
  NeedStudied(player, request.vehicle_std_id);
  std::vector<std::uint32_t> slots;
  // Accepted, complete and claimed tasks keep their slots. If no others are left, the request is
  // refused before it costs anything.
  for (const StudyTask& task : StudyTasksOf(player, request.vehicle_std_id))
    if (task.status == PROTO_TASK_VEHICLE_STUDY::ENotGet) slots.push_back(task.slot);
  if (slots.empty()) throw Refused(eRoom_NotForSale);
  Counter changes = player.Tally("study.changes", Period::Day);
  // The first change of the day finds 0 and is free, the second finds 1 and costs 2000 silver.
  if (changes > 0) player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), kFreshTasksPrice});
  ++changes;
  DrawStudyTasks(player, request.vehicle_std_id, slots);
  SendStudyTasks(player, request.vehicle_std_id);
}

// Stores which tasks are complete, so that they stay complete when their counts restart.
void FinishStudyTasks(const Player& player) {
  // Loops over a list made beforehand, so SetStudyTask can change the rows meanwhile.
  for (const StudyTask& task : StudyTasksToday(player, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet))
    if (kAcceptedStudyTasks.StatusOf(player, task.Count()) == kTaskWaits)
      SetStudyTask(player, task, PROTO_TASK_VEHICLE_STUDY::EComplete);
}

}  // namespace

// Tasks that give field notes for the study of vehicles: a few a day for each vehicle, which count from the moment when
// the player accepts them. StudyFeature.cpp has their table.
void StudyTaskFeature(Lobby& lobby) {
  lobby.OnEnter([](Player& player) {
    std::set<std::uint32_t> finished;  // also claimed ones, since the answer to the claim may have been lost
    for (const auto status : {PROTO_TASK_VEHICLE_STUDY::EComplete, PROTO_TASK_VEHICLE_STUDY::EGetReward})
      for (const StudyTask& task : StudyTasksToday(player, status)) finished.insert(task.vehicle);
    for (const std::uint32_t vehicle : finished) SendStudyTasks(player, vehicle);
  });
  lobby.OnNewDay([](Player& player) { MailOldRewards(player); });
  lobby.On([](Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK& request) {
    NeedStudied(player, request.vehicle_std_id);
    SendStudyTasks(player, request.vehicle_std_id);
  });
  lobby.On(AcceptStudyTask);
  lobby.On(CancelStudyTask);
  lobby.On(RewardStudyTask);
  lobby.On(ChangeStudyTasks);
  // Which count has moved doesn't matter here: all accepted tasks are checked again.
  lobby.Part<TaskCounts>().Follow(kAcceptedStudyTasks,
                                  [](Player& player, const auto&, auto*) { FinishStudyTasks(player); });
}
