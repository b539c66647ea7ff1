#pragma once

#include "base/Callback.h"
#include "rules/activities/TaskStatus.h"
#include "widgets/tasks/TaskData.h"

#include <cstdint>
#include <vector>

// The tasks of one feature, from the server (localserver/activities/TaskBook.h). A store has one as a member, any list
// of records replaces its content, and any single record changes it:
//
//   struct DrillDatas : LoginDatas<DrillDatas> { TaskLog tasks; };
//
//   {CMD_TYPE_DRILL, SM_DRILL_LIST, [](const TSM_DRILL_LIST& told) { DrillDatas::Ins().tasks.Replace(told.task); }},
//   {CMD_TYPE_DRILL, SM_DRILL_UPDATE, [](const TSM_DRILL_UPDATE& told) { DrillDatas::Ins().tasks.Update(*told.task);
//   }},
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

  // Records with `taskstdid` and `status`, and with `progress` or `progressval`. One without progress only changes the
  // status.
  template <class Records> void Replace(const Records& told) {
    entries_.clear();
    for (const auto& record : told) entries_.push_back(Read(record));
    changed();
  }
  template <class Record> void Update(const Record& told) { Put(Read(told)); }

  VoidFunctionCallback changed;

  const std::vector<Entry>& All() const { return entries_; }
  const Entry* Find(std::uint32_t id) const;       // null: the server hasn't sent it
  std::uint32_t StatusOf(std::uint32_t id) const;  // without a record it runs
  bool Waits() const;                              // a reward can be claimed

  // The row of a list with what is known here: its status, and how far the player is. Of several conditions it shows
  // the first that isn't met. `needed` counts only for records that don't name their condition.
  TaskData Fill(TaskData row) const;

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

// How much a condition asks for: a row of StdTaskComplete. Paid money is counted in cents and shown in whole units.
std::uint32_t GetTaskCompleteMaxValue(std::uint32_t taskComplete);
float GetTaskCompleteMaxValueFloat(std::uint32_t taskComplete);
