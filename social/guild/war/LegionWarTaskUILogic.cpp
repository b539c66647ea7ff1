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
  std::vector<TaskData> tasks;
  for (const StdTaskArmyBattle& row : GetMetaDataMap<StdTaskArmyBattle>())
    tasks.push_back(LegionWarManger::Ins().Tasks.Fill(
        {.id = std::uint32_t(row.ID),
         .name = L(row.TaskTitle),
         .text = Format(L(row.Tasktips), GetTaskCompleteMaxValue(std::uint32_t(row.StdTaskComplete))),
         .rewards = ReadPairs(row, "item{}", "number{}", PairRule::SkipEmptyIds)}));
  mTasks.Show(std::move(tasks));
}
