#pragma once

#include "state/activities/tasks/TaskData.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

// One task: its condition, progress and rewards, and the button that claims these or leads to where it is done.
// TaskRow.ui (data/ui/common) is its usual layout; others contain any of its widgets.
class TaskItemBase : public LooseCell<TaskData> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void ReloadDatas(TaskData task) override;

  Callback<void(std::uint32_t task)> OnClaim;
  Callback<void(std::uint32_t task)> OnMore;  // a tap on the row itself
  Ref<engine::Node> ClaimButton() const { return Part<engine::Node>("GetButton"); }

  // The rewards fly to the balance or counter that they increase.
  void FlyRewards(const std::vector<Ref<engine::Node>>& points);

private:
  void Claim();
  void Go();
  CellList<PublicRewardItem> mRewards;
};
