#pragma once

#include "economy/recharge/WalletView.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/NotToday.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/tasks/TaskSubUI.h"

class DoubleFundAwardUI;
struct StdGrowthFund;

// The funds, one per tab: the price, and what has been paid out. The parameter 1 means that the screen has opened by
// itself; it then has a checkbox that prevents this for the rest of the day.
class GrowFundLogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class FundTabItem;
  void OnClickTab(std::uint32_t fund);
  void OnFundUpdate(std::uint32_t fund);
  void OnClickBuy();
  void ReloadFundInfo(const StdGrowthFund& row);
  void ReloadPrice(const StdGrowthFund& row);
  void ReloadTasks(const StdGrowthFund& row);

  CellList<FundTabItem> mTabItemList;
  TaskSubUI mNormalAward;
  Ref<DoubleFundAwardUI> mDoubleAward;
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<WalletView> mWallet;
  std::shared_ptr<NotToday> mNotToday;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::uint32_t mClickTabFundID = 0;
};
