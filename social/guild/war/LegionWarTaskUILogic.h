#pragma once

#include "protocol/PROTO_ARMYBATTLE.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <memory>

// A task, what it brings, and the button that takes that.
class TaskPublicItem : public Cell<PROTO_ARMYBATTLE::stTask> {
public:
  using Cell<PROTO_ARMYBATTLE::stTask>::Cell;
  void LoadUI() override;
  void ReloadDatas(PROTO_ARMYBATTLE::stTask task) override;

private:
  std::unique_ptr<PublicItemScrollViewControl> mItems;
};

// What the guild war asks of him today: first what he can take, then what is open.
class LegionWarTaskUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  CellList<TaskPublicItem> mTaskItem;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
