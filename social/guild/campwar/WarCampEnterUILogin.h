#pragma once

#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>

class WarCampJoinUILogic;
class WarCampMainUILogic;

namespace WarCampUI {
class BuyDialogUILogic;
class DonateDialogUILogic;
}  // namespace WarCampUI
class CampRewardUILogic;

// The war of the camps: how to join one, or for members the war itself.
class WarCampEnterUILogin final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

  void ShowCamp(bool isPlay);  // the panel that is due; isPlay: it comes from the other one
  void ShowBuyDialog();
  void ShowDonateDialog();
  void ShowRewardUI();
  void OnClickCloseButton();

private:
  void OnCamps();

  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
  Ref<WarCampJoinUILogic> mJoin;
  Ref<WarCampMainUILogic> mMain;
  Ref<WarCampUI::BuyDialogUILogic> mBuy;
  Ref<WarCampUI::DonateDialogUILogic> mDonate;
  Ref<CampRewardUILogic> mRewards;
};
