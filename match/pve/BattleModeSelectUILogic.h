#pragma once

#include "match/pve/PveModeItem.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <memory>

// A row of a mode's finds: those of a difficulty, or of its first victory.
class ViewRewardProfile : public Cell<std::pair<std::string, std::string>> {
public:
  using Cell<std::pair<std::string, std::string>>::Cell;
  void LoadUI() override;
  void ReloadDatas(std::pair<std::string, std::string> drop) override;  // its name, the items

private:
  std::unique_ptr<PublicItemScrollViewControl> items_;
};

// The rewards of a mode, shown while it is closed.
class BattleModeRewardSubUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // with a const StdPveMode*

private:
  CellList<ViewRewardProfile> rows_;
};

// The special modes, each with its card.
class BattleModeSelectUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float) override;

private:
  void ShowRewardUI(const StdPveMode* row);

  CellList<PveModeItem> listModeItem_;
  Ref<BattleModeRewardSubUILogic> rewardSubUI_;
};
