#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/draws/lucky/LuckyDrawDataManager.h"
#include "ui/Screen.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/PriceButton.h"

#include <memory>

// The packs of the lucky draw, one per page, with their content and the reward for a full bar.
class LuckyDrawUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }
  bool IsOutdated() const override { return Store::Ins().LuckyDrawList.empty(); }

private:
  using Store = LuckyDrawDataManager;
  void SwitchJackpotView(int page);
  void RefreshUI() override;
  void OnClickBuy();
  void OnClickLotteryBtn();
  void OnClickPreview();
  void OnClickHelpButton();
  const Store::Info* CurrentLuckyInfo() const { return Store::Ins().GetLuckyBuyInfoByID(mBuyID); }

  std::uint32_t mBuyID = 0;  // ID of the visible pack: its index may change with a new list
  int mPage = 0;             // where it was then
  std::shared_ptr<PageTurner> mPages;
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<ClaimButton> mLottery;
  std::shared_ptr<Countdown> mEnds;
  std::shared_ptr<OddsButton> mOdds;
  CellList<PublicItemUI> mContents, mPrizes;
};
