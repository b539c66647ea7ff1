/*
 * Lists the player's tasks in the guild war and lets them claim rewards. ShowUI subscribes first
 * and then requests the tasks; when the log in LegionWarManger changes, ReloadDatas builds the
 * rows anew by joining its entries with the StdTaskArmyBattle table. Claims go out through the
 * wait of the task list, and the screen closes once the player has no guild.
 */
#include "social/guild/war/LegionWarTaskUILogic.h"

#include "base/Format.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "tables/rows_guild.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

void LegionWarTaskUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("Tasks", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t task) {
                      mTasks.wait.Around([&] { DepotStageEvent::RequestLegionArmyTaskReward(task); });
                    }};
}

void LegionWarTaskUILogic::ShowUI(const Param& param) {
  Listen(LegionWarManger::Ins().Tasks.changed, &LegionWarTaskUILogic::ReloadDatas);
  Listen(LegionDataMod::Ins().OnReceiveLegionId, &LegionWarTaskUILogic::OnGuild);
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
  DepotStageEvent::RequestLegionArmyTasks();
}

// Whoever has left the guild or was expelled has no tasks.
void LegionWarTaskUILogic::OnGuild() {
  if (!LegionDataMod::Ins().Exist()) UISubsystem::CloseUI(this);
}

void LegionWarTaskUILogic::ReloadDatas() {
  const TaskLog& log = LegionWarManger::Ins().Tasks;
  std::vector<TaskData> tasks;
  for (const TaskLog::Entry& entry : log.All()) {  // which tasks there are and what they ask for is the server's choice
    const auto* row = GetMetaData<StdTaskArmyBattle>(entry.id);
    // An entry without a row in the table has no title or text to show, and a status beyond
    // kTaskClaimed is not one that this list handles. Both are left out.
    if (!row || entry.status > kTaskClaimed) continue;
    TaskData& task =
        tasks.emplace_back(log.Fill({.id = entry.id,
                                     .name = L(row->TaskTitle),
                                     .rewards = ReadPairs(*row, "item{}", "number{}", PairRule::SkipEmptyIds)}));
    // The text comes last because it needs the numbers of the finished TaskData. With 3000 needed
    // and a unit of 1000 the text gets a 3.
    task.text = Format(L(row->Tasktips), task.needed / task.unit);
  }
  mTasks.Show(std::move(tasks));
}
