#pragma once

#include "state/activities/sign/NewYearDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/Countdown.h"

struct StdTaskNewYear;

// The presents around New Year, side by side.
class NewYearSignUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool IsOutdated() const override { return NewYearDatas::Ins().tasks.All().empty(); }

private:
  class NewYearSignItem;
  void ShowPresent(const StdTaskNewYear& present);
  void Take();
  void ShowNext();
  void BringIntoSight(std::uint32_t present);  // narrow screens don't show all of them side by side

  CellList<NewYearSignItem> mPresents;
  CellList<PublicRewardItem> mRewards;
  std::shared_ptr<ClaimButton> mClaim;
  std::shared_ptr<Countdown> mLeft;
  std::uint32_t mChosen = 0;   // ID of the selected row of StdTaskNewYear
  std::uint32_t mInSight = 0;  // the present to which the row has scrolled
  Ref<engine::ScrollView> mView;
};
