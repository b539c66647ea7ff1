#include "social/guild/war/LegionWarTaskUILogic.h"

#include "base/Format.h"
#include "garage/items/ItemData.h"
#include "social/guild/war/LegionWarManger.h"
#include "tables/helpers.h"
#include "tables/rows_guild.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_ARMYBATTLE::stTask;

namespace {
enum WarTaskState : std::uint32_t { kUnfinished, kFinished, kReceived };
}

void TaskPublicItem::LoadUI() {
  mItems = std::make_unique<PublicItemScrollViewControl>(RootObj, 0, 1, EWrapDirection::LeftToR,
                                                         ItemListNames{"TaskItemGrid", "PublicItem"});
  need("TaskBtn_1").click({*this, [this](const Ref<engine::Node>&) {
                             DepotStageEvent::RequestLegionArmyTaskReward(mTData.taskstdid);
                           }});
}

void TaskPublicItem::ReloadDatas(stTask task) {
  mTData = std::move(task);
  const auto* row = GetMetaData<StdTaskArmyBattle>(mTData.taskstdid);
  const auto* condition = GetMetaData<StdTaskComplete>(mTData.progress.front().conditionid);
  if (!row || !condition) return;
  UpdateLabel("TaskTitle", L(row->TaskTitle));
  UpdateLabel("TaskDesc", Format("{0} ({1}/{2})", Format(L(row->Tasktips), condition->ConditionP1),
                                 mTData.progress.front().progressval, condition->ConditionP1));
  ::ItemDatas rewards;
  for (const ItemCount& one : ReadPairs(*row, "item{}", "number{}", PairRule::SkipEmptyIds))
    if (auto item = ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)))
      rewards.push_back(std::move(item));
  mItems->RefreshItems(std::move(rewards));
  UpdateActive("TaskBtn_0", mTData.status == kUnfinished);
  UpdateActive("TaskBtn_1", mTData.status == kFinished);
  UpdateActive("TaskBtn_2", mTData.status == kReceived);
}

void LegionWarTaskUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("TaskGrid", mTaskItem);
}

void LegionWarTaskUILogic::ShowUI(const Param& param) {
  Listen(LegionWarManger::Ins().changed, &LegionWarTaskUILogic::ReloadDatas);
  Screen::ShowUI(param);
  using namespace PROTO_ITEMPACK;
  mPlayerCurrency->ReloadDatas({CurrencyType_Silver, CurrencyType_Gold});
  DepotStageEvent::RequestLegionArmyTasks();
}

void LegionWarTaskUILogic::ReloadDatas() {
  std::vector<stTask> tasks = LegionWarManger::Ins().Tasks;
  std::ranges::stable_sort(tasks, {},
                           [](const stTask& task) { return task.status == kFinished ? 0u : task.status + 1; });
  mTaskItem.Show(std::move(tasks), &TaskPublicItem::ReloadDatas, kKeepPlace);
}
