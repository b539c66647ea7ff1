#pragma once

#include "base/Callback.h"
#include "rules/activities/TaskStatus.h"
#include "state/activities/tasks/TaskData.h"

#include <cstdint>
#include <utility>
#include <vector>

// The tasks of one feature, from the server (localserver/activities/TaskBook.h). A store has one as a member, a list of
// records replaces its content or is merged into it, and a single record changes it:
//
//   struct DrillDatas : LoginDatas<DrillDatas> { TaskLog tasks; };
//
//   {CMD_TYPE_DRILL, SM_DRILL_LIST,
//    [](const TSM_DRILL_LIST& message) { DrillDatas::Ins().tasks.Replace(message.task); }},
//   {CMD_TYPE_DRILL, SM_DRILL_UPDATE,
//    [](const TSM_DRILL_UPDATE& message) { DrillDatas::Ins().tasks.Update(*message.task); }},
//
//   .red = [] { return DrillDatas::Ins().tasks.Waits(); }         // of the entrance
//   Listen(DrillDatas::Ins().tasks.changed, &DrillUILogic::ReloadDatas);
class TaskLog {
public:
  struct Condition {
    int id = 0;  // StdTaskComplete; 0: the record doesn't name it
    std::int64_t reached = 0;
  };
  struct Entry {
    std::uint32_t id = 0, status = kTaskRuns;
    std::vector<Condition> conditions{};
  };

  // Takes records with `taskstdid` and `status`, and with `progress` or `progressval`. Conditions that a change leaves
  // out stay as they were, unless a running task has none at all.
  template <class Records> void Replace(const Records& message) {
    entries_.clear();
    for (const auto& record : message) entries_.push_back(Read(record));
    changed();
  }
  // Lists that may lack tasks which still run. The store clears the log in its `BeginLogin` (core/state/LoginDatas.h).
  template <class Records> void Merge(const Records& message) {
    for (const auto& record : message) Put(Read(record));
    changed();
  }
  template <class Record> void Update(const Record& message) {
    Put(Read(message));
    changed();
  }
  void Remove(std::uint32_t id);  // without `changed`
  void Clear() { entries_.clear(); }

  VoidFunctionCallback changed;

  const std::vector<Entry>& All() const { return entries_; }
  const Entry* Find(std::uint32_t id) const;       // null: the server hasn't sent it
  std::uint32_t StatusOf(std::uint32_t id) const;  // kTaskRuns without a record
  int CountWaiting() const;                        // claimable rewards
  bool Waits() const { return CountWaiting() > 0; }

  // Adds the status and the progress to a row of a task list. If a task has several conditions, the first one that
  // isn't met is shown. `conditions` (StdTaskComplete; 0: none) are the task's: its record needn't name them before
  // something has been done for them.
  TaskData Fill(TaskData row, const std::vector<std::int32_t>& conditions = {}) const;
  TaskData Fill(TaskData row, std::int32_t condition) const { return Fill(std::move(row), std::vector{condition}); }

private:
  template <class Record> static Entry Read(const Record& record) {
    Entry entry{.id = record.taskstdid, .status = std::uint32_t(record.status)};
    if constexpr (requires { record.progress; })
      for (const auto& one : record.progress) entry.conditions.push_back({int(one.conditionid), one.progressval});
    else
      entry.conditions.push_back({.reached = record.progressval});
    return entry;
  }
  void Put(Entry entry);
  std::vector<Entry> entries_;
};

// What a condition asks for: a row of StdTaskComplete. False if it has none.
bool SetGoal(TaskData& task, std::int32_t condition);
