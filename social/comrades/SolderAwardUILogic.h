#pragma once

#include "social/comrades/SolderFriendDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

#include <string>

// A task with its reward, and the button that takes that.
class SolderAwardItem : public Cell<SolderAward> {
public:
  using Cell<SolderAward>::Cell;
  void LoadUI() override;
  void ReloadDatas(SolderAward award) override;
  Callback<void(std::uint32_t task)> OnReceive;

private:
  CellList<PublicRewardItem> mItems;
};

// What a newcomer does for the player who leads him. It is shown with his role.
class SolderAwardUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnCloseClick() { GetOwner()->PopUIBase(); }
  std::string mNewcomer;
  CellList<SolderAwardItem> mTasks;
};
