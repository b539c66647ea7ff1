#pragma once

#include "net/wait/AnswerWait.h"
#include "rules/economy/Prices.h"
#include "state/garage/items/ItemData.h"
#include "ui/cells.h"
#include "widgets/count/CountControler.h"

#include <memory>

// A number of items and their price, for buying them without a shop.
class QuickBuyCell : public CellBase {
public:
  using CellBase::CellBase;
  void LoadUI() override;
  void SetActive(bool show) { UpdateActive(RootObj, show); }
  bool IsShown() const { return RootObj && RootObj->ActiveSelf(); }

protected:
  void ShowPurchase(std::uint32_t count);
  Items PriceOf(std::uint32_t count) const;

  std::shared_ptr<ItemData> mdata;  // its count is the number that the player needs

private:
  Ref<engine::Label> itemName_, total_;
  Ref<engine::Sprite> currencyIcon_;
};

// Offers the missing number of an item; the player can choose more. Who can't pay is led to the sale of the money.
class CashBuyAleart : public QuickBuyCell {
public:
  using DelegateClickCashbuy = Callback<void(const std::shared_ptr<ItemData>&, std::uint32_t count)>;
  CashBuyAleart(Ref<engine::Node> root, DelegateClickCashbuy onClickCash_)
      : QuickBuyCell(std::move(root)), onClickCash_(std::move(onClickCash_)) {}
  void LoadUI() override;
  void Init(std::shared_ptr<ItemData> idata);

private:
  void OnCashbuy(Ref<engine::Node>);
  void OnMoney();

  DelegateClickCashbuy onClickCash_;
  CountControler count_;
  std::uint32_t missing_ = 0;  // for which the number was chosen
};

// Asks for confirmation before a purchase.
class TwiceBuyAlert : public QuickBuyCell {
public:
  using QuickBuyCell::QuickBuyCell;
  void LoadUI() override;
  void Init(std::shared_ptr<ItemData> idata, std::uint32_t buyCount_);
  AnswerWait answer;  // to the purchase: until then the items still seem to be missing

private:
  void OnSureBuy(Ref<engine::Node>);
  void OnCancelBuy(Ref<engine::Node>) { SetActive(false); }

  std::uint32_t buyCount_ = 0;
};
