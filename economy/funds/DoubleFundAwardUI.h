#pragma once

#include "state/economy/funds/GrowFundDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/ClaimButton.h"

// The rewards of a fund's goals: one for all players, and more for players who have bought the fund.
class DoubleFundAwardUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadSelfData(std::uint32_t fund, const std::vector<GrowFundTaskGroup>& growFundTaskGroups);

private:
  class DoubleGrowFundTaskItem;
  void OnClickGetBut();

  std::uint32_t mFund = 0;
  CellList<DoubleGrowFundTaskItem> mTaskList;
  std::shared_ptr<ClaimButton> mGetButton;
};
