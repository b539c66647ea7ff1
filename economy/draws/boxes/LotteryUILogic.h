#pragma once

#include "economy/draws/DrawOdds.h"
#include "net/wait/AnswerWait.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/obtain/PublicBigItemUI.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/offers/VehicleIn.h"
#include "widgets/people/WinLog.h"
#include "widgets/rewards/RewardBar.h"

struct StdGlobalShop;

// The supply boxes: the player selects a prize pool, whose main prize is shown in the hall, buys boxes of it and opens
// them. All players draw from the same pools.
class LotteryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void EverySecond() override { ShowState(); }

private:
  class LotteryItem;
  class BuyLotteryBoxItem;
  using Item = LotteryServerData::Item;

  void OnClosed();
  void OnList();
  static std::vector<std::uint32_t> Pools();  // the most important first
  void LotteryItemOnSelected(std::uint32_t pool);
  void OnItem(const PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE& update);
  void CheckLotteryWinning(const std::string& role, std::uint32_t item);
  void HidePrompt();
  void ShowPrize();  // vehicles and paints are shown in the hall, other main prizes on a card
  void ShowBuyButtons();
  void ShowBoxes();
  void ShowLuck();
  static std::string StateText(const Item& pool);  // when its sale begins or ends
  void ShowState();
  void ShowLogs();
  void PlayBuyAnimation(std::uint32_t mode);
  void PondPreviewButtonOnClick();
  const StdGlobalShop* Row() const;
  const Item* Current() const { return LotteryServerData::Ins().GetLotteryItem(mSelected); }

  std::uint32_t mSelected = 0;  // ID of the selected pool
  bool mSells = true;           // boxes of this pool can be bought now
  bool mShowed = false;         // while this is set, the server also reports the results of other players
  std::uint32_t mOnTheWay = 0;  // boxes that have been bought and still fly to the others
  std::uint32_t mLuckOnTheWay = 0;
  LifeSpan mFlight;
  LifeSpan mPrompt;  // timer that hides a winner's name
  CellList<LotteryItem> mPools;
  CellList<BuyLotteryBoxItem> mOffers;
  RewardBar mLuck;
  WinLog mLog;
  AnswerWait mAnswer;  // to buying, opening and claiming
  std::shared_ptr<OddsButton> mOdds;
  std::shared_ptr<PublicBigItemUI> mGoods;
  std::shared_ptr<VehicleIn> mVehicle;  // the main prize, if it is a vehicle
  // Wears the paint that is the main prize. Not the shared vehicle: that may be another pool's prize, and players can
  // have switched off its themes.
  std::shared_ptr<AVehicle> mPainted;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
