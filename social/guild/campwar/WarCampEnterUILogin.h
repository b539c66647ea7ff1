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

  // shows the panel of the player's camp, or the one to join; isPlay: after the animation of joining
  void ShowCamp(bool isPlay);
  void ShowBuyDialog();
  void ShowDonateDialog();
  void ShowRewardUI();
  void OnClickCloseButton();

protected:
  void EverySecond() override;

private:
  void OnCamps();

  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
  Ref<WarCampJoinUILogic> mJoin;
  Ref<WarCampMainUILogic> mMain;
  Ref<WarCampUI::BuyDialogUILogic> mBuy;
  Ref<WarCampUI::DonateDialogUILogic> mDonate;
  Ref<CampRewardUILogic> mRewards;
  bool mRuns = false;  // the war, a second ago
};
