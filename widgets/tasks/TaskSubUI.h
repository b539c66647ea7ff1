#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/lists/CellList.h"
#include "widgets/tasks/TaskItemBase.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

// A list of tasks in any screen. Claimable ones are first, claimed ones last; rewards fly to the currencies, and the
// claimed row slides away. The layout includes it as "Tasks TaskSubUI fill", and the screen needs four lines:
//
//   TaskSubUI mTasks;
//
//   need("Tasks", mTasks);
//   mTasks.OnClaim = {*this, [this](std::uint32_t id) {
//                       mTasks.wait.Send(TCM_DRILL_GETREWARD{.taskstdid = id});
//                     }};
//   …
//   std::vector<TaskData> tasks;                                     // in ReloadDatas, each time they have changed
//   for (const StdDrill& row : GetMetaDataMap<StdDrill>())
//     tasks.push_back(DrillDatas::Ins().tasks.Fill({.id = std::uint32_t(row.ID),
//                                                   .name = L(row.name),
//                                                   .rewards = ReadPairs(row, "item{}", "number{}", …)}));
//   mTasks.Show(std::move(tasks));
//
// `tasks` is a TaskLog (state/activities/tasks/TaskLog.h) with the server's data. To use another row than TaskRow.ui,
// put it below the list's TaskWrap.
class TaskSubUI : public Tracked {
public:
  void Take(const Ref<engine::Node>& object);

  // `list`: which one it is, in screens with several, such as the number of the tab. Another list begins at its top,
  // without an animation.
  void Show(std::vector<TaskData> tasks, std::int64_t list = 0);
  void ClaimsAll();      // before another button of the screen claims all tasks
  void EnterOneByOne();  // an animation of the visible rows, after Show
  Callback<void(std::uint32_t task)> OnClaim;
  Callback<void(std::uint32_t task)> OnMore;  // a tap on a row with `more`
  AnswerWait wait;                            // until the answer no other claim is sent
  std::vector<Ref<engine::Node>> points;      // target of the tasks' points, if the screen has such bars

  // Equal ones keep their order.
  static void Sort(std::vector<TaskData>& tasks);

private:
  class Appears;
  CellList<TaskItemBase> mList;
  std::vector<TaskData> mShown;
  std::int64_t mWhich = 0;
  std::set<std::uint32_t> mAsked;        // claims that aren't answered yet
  std::map<std::uint32_t, int> mClaims;  // how often each task was seen to be claimed
};
