#pragma once

#include "tables/row_names.h"
#include "widgets/count/CountControler.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/rankings/RankList.h"

#include <cstdint>
#include <memory>

namespace WarCampUI {

// A question over the camp war's screen.
class CampDialogUI : public Screen {
public:
  void LoadResource() override;
  bool IsHidePreUI() const override { return false; }

protected:
  void Agree();                  // closes it
  virtual void OnOKClick() = 0;  // afterwards
};

// Buys pennants.
class BuyDialogUILogic final : public CampDialogUI {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  void OnUpdateBuyCountCallback(std::uint32_t count);
  void OnOKClick() override;
  CountControler mCountControler;
  std::shared_ptr<PriceButton> mBuy;
};

// Raises all of the player's pennants, and shows the reward.
class DonateDialogUILogic final : public CampDialogUI {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnOKClick() override;
  int mItemCount = 0;
};

}  // namespace WarCampUI

// The rewards of the camp war.
class CampRewardUILogic final : public ScreenOf<RankRewardUILogic> {
public:
  CampRewardUILogic() : ScreenOf<RankRewardUILogic>(BoardId::CampWar) {}
  void LoadResource() override;
};
