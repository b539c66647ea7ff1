#pragma once

#include "economy/giftbags/BagView.h"
#include "economy/recharge/WalletView.h"
#include "ui/Screen.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/VehicleIn.h"

// One bag with its whole content. A vehicle can be viewed, and sometimes test-driven, before buying. The screen closes
// when its last bag is bought or has expired.
class BagScreen : public Screen {
public:
  explicit BagScreen(BagPlace place) : mPlace(place) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  bool IsOutdated() const override { return TimedBagDatas::Ins().ToBuy(mPlace).empty(); }

protected:
  void ShowBag(const TimedBag& bag);
  void EverySecond() override;
  const BagPlace mPlace;

private:
  void OnClickTryOut();

  std::shared_ptr<BagView> mBag;
  std::shared_ptr<VehicleIn> mVehicle;
  std::shared_ptr<WalletView> mWallet;
  AnswerWait mTrying;
  std::uint32_t mShown = 0;
};

// Limited bags on the main screen, one per page. The parameter can be the ID of the first bag to show; otherwise it is
// the newest that can still be bought.
class TimedBagUILogic final : public BagScreen {
public:
  TimedBagUILogic() : BagScreen(BagPlace::Hall) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void ShowPage(int page);
  std::shared_ptr<PageTurner> mPages;
  std::vector<TimedBag> mBags;
  int mOpenAt = -1;
};

// Bags for newcomers, unlocked by their ranks: a list, and the selected bag beside it.
class TyroLevelBagNewUILogic final : public BagScreen {
public:
  TyroLevelBagNewUILogic() : BagScreen(BagPlace::Newcomers) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class TableItemInfo;
  void Choose(std::uint32_t id);
  void EverySecond() override;
  CellList<TableItemInfo> mTabs;
  std::uint32_t mChosen = 0;
};
