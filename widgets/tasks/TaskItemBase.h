#pragma once

#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/tasks/TaskData.h"

// One task: what it asks for, how far the player is, what it brings, and the button that claims that or leads to where
// it is done. TaskRow.ui (data/ui/common) is its usual layout; any other has those of its widgets that it wants.
class TaskItemBase : public LooseCell<TaskData> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void ReloadDatas(TaskData task) override;

  Callback<void(std::uint32_t task)> OnClaim;
  Callback<void(std::uint32_t task)> OnMore;  // a tap on the row itself
  Ref<engine::Node> ClaimButton() const { return Part<engine::Node>("GetButton"); }

  // What it has just brought flies to where the player sees it add up.
  void FlyRewards(const std::vector<Ref<engine::Node>>& points);

private:
  void Claim();
  void Go();
  CellList<PublicRewardItem> mRewards;
};
