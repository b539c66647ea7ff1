#pragma once

#include "ui/LooseCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

struct StdRoleInfo;

// A military rank: its rewards, and the vehicle whose research it unlocks. A tap on that shows it.
class UserMilitaryAwardItem : public Cell<const StdRoleInfo*> {
public:
  using Cell<const StdRoleInfo*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdRoleInfo* row) override;

private:
  void OnVehicle();
  CellList<PublicRewardItem> rewards_;
  std::uint32_t canUnlockVehicleID_ = 0;  // 0: none
};

// The rewards of all ranks from the second on; it scrolls to the player's next one. A panel of the profile.
class UserMilitaryAwardLogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<UserMilitaryAwardItem> awardList_;
};
