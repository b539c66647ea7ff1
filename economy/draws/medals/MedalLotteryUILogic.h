#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/draws/medals/MedlaLotteryShowItem.h"
#include "economy/recharge/WalletView.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/people/WinLog.h"

#include <optional>

// The week's board of medals. Its prizes are shown, shuffled, and put into closed boxes. For silver, each box costs
// more than the one before.
class MedalLotteryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  void EverySecond() override;
  void ShowBoard();  // the one that the player has chosen, or else the first
  void OnTab(std::shared_ptr<CommonTabData> tab);
  void OnSwitchMedal();  // lays the board out and starts the animation
  void SetShowLotteryFinished();
  void OnClickBgCallBack();  // shuffles the prizes and puts them into the boxes
  void StartBallAni();
  void CloseBox();

  void OnSelectShowIndex(const MedalLotteryBoxInfo& box);
  void Choose(std::uint32_t box);  // 0: none
  void OnBuyBtnCallBack();
  void StartLottery();
  void OnUpdateMedalLotterItem(std::uint32_t medal);
  void ShowBoxes();
  void SetBuyBtnState();
  void ShowLog();
  const MedalLotteryManager::Board* Board() const { return MedalLotteryManager::Ins().Find(currentSelectMedal_); }
  static engine::Vec3 PlaceOf(const MedalLotteryBoxInfo& box);

  std::uint32_t currentSelectMedal_ = 0;
  std::vector<MedalLotteryBoxInfo> boxList_;
  std::uint32_t selectID_ = 0;  // the box that the player has chosen and not opened; 0: none
  std::uint32_t opening_ = 0;   // the box that was requested from the server
  bool isPlanMove_ = false;     // the prizes are visible, and a tap shuffles them
  int seconds_ = 0;
  LifeSpan run_;  // lifetime of the animation's delayed steps

  CommonTabUILogic tabs_;
  CellList<MedlaLotteryShowItem> lotteryShowList_;
  MedalBallTurn aniBall_;
  WinLog log_;
  std::shared_ptr<WalletView> wallet_;
  std::shared_ptr<PriceButton> buyBtn_;
  std::shared_ptr<PublicItemUI> currentIdentifyUI_;
  std::shared_ptr<Countdown> ends_;
  std::shared_ptr<OddsButton> odds_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
};
