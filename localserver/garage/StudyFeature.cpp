#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_TASK_VEHICLE_STUDY.h"
#include "rules/garage/VehicleStudy.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/ids.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;
using StudyRecord = VehicleStudy::Record;
using StudyTaskRecord = PROTO_TASK_VEHICLE_STUDY::TTask;

namespace {

// ---- the study of a vehicle

StudyRecord StudyOf(const Player& player, std::uint32_t vehicle) {
  StudyRecord study{.vehicle_std_id = vehicle};
  for (const auto& [node, level] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT node, level FROM study WHERE role = ? AND vehicle = ? ORDER BY node", player.role, vehicle))
    study.node_list.push_back({.std_id = node, .level = level});
  study.cur_process = std::uint32_t(VehicleStudy::PointsOfStudy(study));
  return study;
}

// Refuses vehicles that the player doesn't own, and those that can't be studied.
void NeedStudied(const Player& player, std::uint32_t vehicle) {
  if (!Garage::Find(player, vehicle)) throw Refused(eRoom_NotYourVehicle);
  if (VehicleStudy::NodesOf(vehicle).empty()) throw Refused(eRoom_NotForSale);
}

void RaiseStudy(Player& player, const PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP& request) {
  NeedStudied(player, request.vehicle_std_id);
  const auto nodes = VehicleStudy::NodesOf(request.vehicle_std_id);
  const auto node = std::ranges::find(nodes, std::int64_t(request.std_id),
                                      [](const StdVehicleStudyNode* row) { return std::int64_t(row->ID); });
  if (node == nodes.end()) throw Refused(eRoom_NotForSale);
  const StudyRecord study = StudyOf(player, request.vehicle_std_id);
  const int level = VehicleStudy::LevelOfNode(study, request.std_id);
  if (!VehicleStudy::IsOpen(study, **node)) throw Refused(eScience_Closed);
  if (level >= VehicleStudy::MaxLevelOf(**node)) throw Refused(eGarage_Highest);
  player.Pay(PriceOf(StudyNodeUpgradeCost(**node, level)));
  player.db.Run("INSERT OR REPLACE INTO study VALUES (?, ?, ?, ?)", player.role, request.vehicle_std_id, request.std_id,
                level + 1);
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE message;
  message.info.Make() = StudyOf(player, request.vehicle_std_id);
  player.Send(std::move(message));
}

void ForgetStudy(Player& player, const PROTO_VEHICLE_STUDY::TCM_STUDY_RESET& request) {
  NeedStudied(player, request.vehicle_std_id);
  const Items returns = VehicleStudy::ReturnsOfStudy(StudyOf(player, request.vehicle_std_id));
  if (returns.empty()) throw Refused(eRoom_NotForSale);
  player.db.Run("DELETE FROM study WHERE role = ? AND vehicle = ?", player.role, request.vehicle_std_id);
  player.Send(PROTO_VEHICLE_STUDY::TSM_STUDY_DELETE{.vehicle_std_id = request.vehicle_std_id});
  player.Give(returns);
}

// ---- its tasks: a few a day for each vehicle, which count from the moment when the player accepts them

constexpr int kStudyTasks = 3, kFreshTasksPrice = 2000;  // silver; one change a day is free
constexpr ItemCount kFieldNotes{6301, 12};               // for each task

struct StudyTask {
  std::uint32_t vehicle = 0, slot = 0, id = 0;  // id: in StdVehicleStudyTask, and of its condition
  PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status{};
  TaskBook::Task Count() const {
    return {.id = vehicle * 10 + slot, .conditions = {int(id)}, .vehicle = vehicle, .period = Period::Day};
  }
};

void StoreStudyTask(const Player& player, const StudyTask& task) {
  player.db.Run("INSERT OR REPLACE INTO study_task VALUES (?, ?, ?, ?, ?, ?)", player.role, task.vehicle, task.slot,
                task.id, task.status, player.lobby.Day());
}

std::vector<StudyTask> StudyTasksOf(const Player& player, std::uint32_t vehicle) {
  std::vector<StudyTask> tasks;
  for (const auto& [slot, id, status] :
       player.db.Rows<std::uint32_t, std::uint32_t, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus>(
           "SELECT slot, task, status FROM study_task WHERE role = ? AND vehicle = ? AND day = ? ORDER BY slot",
           player.role, vehicle, player.lobby.Day()))
    tasks.push_back({vehicle, slot, id, status});
  return tasks;
}

std::vector<StudyTask> StudyTasksToday(const Player& player, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status) {
  std::vector<StudyTask> tasks;
  for (const auto vehicle : player.db.Rows<std::uint32_t>(
           "SELECT DISTINCT vehicle FROM study_task WHERE role = ? AND day = ?", player.role, player.lobby.Day()))
    for (const StudyTask& task : StudyTasksOf(player, vehicle))
      if (task.status == status) tasks.push_back(task);
  return tasks;
}

std::vector<TaskBook::Task> AcceptedStudyTasks(const Player& player) {
  std::vector<TaskBook::Task> accepted;
  for (const StudyTask& task : StudyTasksToday(player, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet))
    accepted.push_back(task.Count());
  return accepted;
}
constexpr TaskBook kAcceptedStudyTasks{"study", AcceptedStudyTasks,
                                       [](const Player&, std::uint32_t) { return Items{kFieldNotes}; }};

// Mails the rewards of tasks that were completed on earlier days and not claimed.
void MailOldRewards(const Player& player) {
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
  const auto now = StudyTasksOf(player, vehicle);
  for (const StdVehicleStudyTask& row : GetMetaDataMap<StdVehicleStudyTask>())
    if (std::ranges::find(now, std::uint32_t(row.ID), &StudyTask::id) == now.end())
      free.push_back(std::uint32_t(row.ID));
  std::ranges::shuffle(free, player.lobby.Random);
  for (std::size_t i = 0; i < slots.size() && i < free.size(); ++i)
    StoreStudyTask(player, {vehicle, slots[i], free[i], PROTO_TASK_VEHICLE_STUDY::ENotGet});
}

StudyTaskRecord RecordOf(const Player& player, const StudyTask& task) {
  const bool waits = task.status == PROTO_TASK_VEHICLE_STUDY::EAlreadyGet &&
                     kAcceptedStudyTasks.StatusOf(player, task.Count()) == kTaskWaits;
  const bool counts = task.status != PROTO_TASK_VEHICLE_STUDY::ENotGet;
  StudyTaskRecord record{
      .task_id = task.id,
      .task_index = task.slot,
      .task_status = waits ? PROTO_TASK_VEHICLE_STUDY::EComplete : task.status,
      .task_progress = std::uint32_t(counts ? kAcceptedStudyTasks.Reached(player, task.Count(), int(task.id)) : 0)};
  record.task_reward.push_back(
      {.item_id = std::uint32_t(kFieldNotes.id), .item_num = std::uint32_t(kFieldNotes.count)});
  return record;
}

void TellStudyTasks(const Player& player, std::uint32_t vehicle) {
  if (StudyTasksOf(player, vehicle).empty()) DrawStudyTasks(player, vehicle, {1, 2, 3});
  PROTO_TASK_VEHICLE_STUDY::TSM_TASK_INFO list{.vehicle_std_id = vehicle};
  std::uint32_t rewarded = 0;
  for (const StudyTask& task : StudyTasksOf(player, vehicle)) {
    list.task_list.push_back(RecordOf(player, task));
    rewarded += task.status == PROTO_TASK_VEHICLE_STUDY::EGetReward;
  }
  player.Send(std::move(list));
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
  for (const StudyTask& task : StudyTasksOf(player, vehicle))
    if (task.id == id && RecordOf(player, task).task_status == status) return task;
  throw Refused(eRoom_NotForSale);
}

void SetStudyTask(const Player& player, StudyTask task, PROTO_TASK_VEHICLE_STUDY::EStudyTaskStatus status) {
  task.status = status;
  StoreStudyTask(player, task);
  TellStudyTasks(player, task.vehicle);
}

void AcceptStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_GET_TASK& request) {
  const StudyTask task =
      FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::ENotGet);
  kAcceptedStudyTasks.Restart(player, task.Count());
  SetStudyTask(player, task, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet);
}
void CancelStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_CANCEL_TASK& request) {
  SetStudyTask(player,
               FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet),
               PROTO_TASK_VEHICLE_STUDY::ENotGet);
}
void RewardStudyTask(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_GET_REWARD& request) {
  SetStudyTask(player,
               FindStudyTask(player, request.vehicle_std_id, request.task_id, PROTO_TASK_VEHICLE_STUDY::EComplete),
               PROTO_TASK_VEHICLE_STUDY::EGetReward);
  player.Give(kFieldNotes);
}

// Replaces the tasks that the player hasn't accepted.
void ChangeStudyTasks(Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_REFRESH_TASK& request) {
  NeedStudied(player, request.vehicle_std_id);
  std::vector<std::uint32_t> slots;
  for (const StudyTask& task : StudyTasksOf(player, request.vehicle_std_id))
    if (task.status == PROTO_TASK_VEHICLE_STUDY::ENotGet) slots.push_back(task.slot);
  if (slots.empty()) throw Refused(eRoom_NotForSale);
  Counter changes = player.Tally("study.changes", Period::Day);
  if (changes > 0) player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), kFreshTasksPrice});
  ++changes;
  DrawStudyTasks(player, request.vehicle_std_id, slots);
  TellStudyTasks(player, request.vehicle_std_id);
}

// Stores which tasks are complete, so that they stay complete when their counts restart.
void FinishStudyTasks(const Player& player) {
  for (const StudyTask& task : StudyTasksToday(player, PROTO_TASK_VEHICLE_STUDY::EAlreadyGet))
    if (kAcceptedStudyTasks.StatusOf(player, task.Count()) == kTaskWaits)
      SetStudyTask(player, task, PROTO_TASK_VEHICLE_STUDY::EComplete);
}

// "@study 110061" completes the study of that vehicle.
std::string CheatStudy(Player& player, const Lobby::Words& words) {
  const std::uint32_t vehicle = Garage::Chosen(player, words.Number<std::uint32_t>(0)).vehicle;
  for (const StdVehicleStudyNode* node : VehicleStudy::NodesOf(vehicle))
    player.db.Run("INSERT OR REPLACE INTO study VALUES (?, ?, ?, ?)", player.role, vehicle, node->ID,
                  VehicleStudy::MaxLevelOf(*node));
  PROTO_VEHICLE_STUDY::TSM_STUDY_UPDATE message;
  message.info.Make() = StudyOf(player, vehicle);
  player.Send(std::move(message));
  return VehicleStudy::NodesOf(vehicle).empty() ? "only remoulded ones can be studied" : "finished";
}

}  // namespace

// The study of remoulded vehicles, which improves them (rules/garage/VehicleStudy.h), and the tasks that give field
// notes for it.
void StudyFeature(Lobby& lobby) {
  lobby.Tables("study", {"CREATE TABLE study (role INTEGER, vehicle INTEGER, node INTEGER, level INTEGER NOT NULL, "
                         "PRIMARY KEY (role, vehicle, node)) WITHOUT ROWID",
                         "CREATE TABLE study_task (role INTEGER, vehicle INTEGER, slot INTEGER, task INTEGER, status "
                         "INTEGER, day INTEGER, "
                         "PRIMARY KEY (role, vehicle, slot)) WITHOUT ROWID"});
  lobby.OnEnter([](Player& player) {
    PROTO_VEHICLE_STUDY::TSM_STUDY_INFO all;
    for (const auto vehicle :
         player.db.Rows<std::uint32_t>("SELECT DISTINCT vehicle FROM study WHERE role = ?", player.role))
      all.info_list.push_back(StudyOf(player, vehicle));
    player.Send(std::move(all));
    std::set<std::uint32_t> finished;
    for (const StudyTask& task : StudyTasksToday(player, PROTO_TASK_VEHICLE_STUDY::EComplete))
      finished.insert(task.vehicle);
    for (const std::uint32_t vehicle : finished) TellStudyTasks(player, vehicle);
  });
  lobby.OnNewDay([](Player& player) { MailOldRewards(player); });
  lobby.On(RaiseStudy);
  lobby.On(ForgetStudy);
  lobby.On([](Player& player, const PROTO_TASK_VEHICLE_STUDY::TCM_QUERY_TASK& request) {
    NeedStudied(player, request.vehicle_std_id);
    TellStudyTasks(player, request.vehicle_std_id);
  });
  lobby.On(AcceptStudyTask);
  lobby.On(CancelStudyTask);
  lobby.On(RewardStudyTask);
  lobby.On(ChangeStudyTasks);
  lobby.Part<TaskCounts>().Follow(kAcceptedStudyTasks,
                                  [](Player& player, const auto&, auto*) { FinishStudyTasks(player); });
  lobby.AddFitting(
      [](const Player& player, VehicleSetup& setup) { setup.All<StudyRecord>() = {StudyOf(player, setup.vehicle)}; });
  lobby.Cheat("study", CheatStudy);
}
