#pragma once

#include "economy/draws/result/BigImgPanelUI.h"
#include "lobby/showroom/ChestStage.h"
#include "protocol/PROTO_SHOP.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/obtain/PublicBigItemUI.h"
#include "widgets/offers/DrawOffer.h"

struct ObtainItemData;
struct StdShopLotteryDrop;

// The results of a draw in the shop: card after card, after a chest to tap open for draws of vehicles and materials. A
// vehicle turns on the stage, other rare results are shown in large. The player can draw again from here.
class ShopLotteryResultUI : public Screen {
public:
  using Result = PROTO_SHOP::TSM_LOTTERY_RESULT;
  static bool Open(const Result& result);  // false if the shop isn't open, or if the draw has its own result screen
  static std::shared_ptr<ObtainItemData> PrizesOf(const Result& result);  // for the window "You received"

  void LoadResource() override;
  void ShowUI(const Param& result) override;
  void HideUI() override;
  bool EnableGameCamera() const override { return false; }

protected:
  void OnUpdate(float DeltaTime) override;
  void EverySecond() override { UpdateBuyButton(); }

private:
  // ---- steps of the animation
  void Start(const Result& result);
  void ShowHead();
  void ShowCards();
  void StartOpenItem();  // the next card
  void PopAnimation();
  void ShowVehicle(const StdItem& item);
  void PlayFinished();
  void PlayLuck();
  void ShowLuck(float share);

  void OnReceiveShopLotteryResult(const Result& result, bool& shown);
  void Stop();  // ends all animations
  void ShowAll();
  void Later(double seconds, void (ShopLotteryResultUI::*step)());
  void ShowTip();
  void ShowWish(const PROTO_SHOP::TLotteryInfo& offer);
  void UpdateBuyButton();
  void BuyAgain(DrawOffer& offer);
  void OnClickCloseButton();
  const PROTO_SHOP::TLotteryInfo* Offer() const;
  const StdShopLotteryDrop* Row() const;

  std::optional<Result> mCurInfos;
  std::vector<PROTO_SHOP::TlotteryItemInfo> mRandom;  // results that get a card; the others are guaranteed items
  std::size_t mOpenIndex = 0;
  bool mIsCanClose = false, mReseting = false;  // all cards are open; the luck meter is being emptied
  bool mMayClose = false;                       // the tap began after that; one that skips the last vehicle didn't
  float mLuck = 0, mLuckFrom = 0;               // the meter's value now, and before the draw
  LifeSpan mRun;                                // lifetime of delayed steps

  ChestStage mStage;
  CellList<PublicBigItemUI> mItems;
  std::shared_ptr<ShopUI::BigImgPanelUI> mBigImgPanel;
  std::shared_ptr<DrawOffer> mBuyButton, mItemLotteryButton, mItemLotteryTenButton;
};
