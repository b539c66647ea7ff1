#include "economy/shop/QuickBuy.h"

#include "base/Format.h"
#include "resources/looks/Currency.h"
#include "rules/economy/Prices.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemManager.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/offers/Paying.h"

void QuickBuyCell::LoadUI() {
  need("ItemName", mItemName);
  need("Total", mTotal);
  need("CurrencyIcon", mCurrencyIcon);
  SetActive(false);  // until there is something to buy
}

Items QuickBuyCell::PriceOf(std::uint32_t count) const {
  const StdItem& row = *mdata->mItemData;
  return {{MoneyItem(std::uint32_t(row.quick_buy_currency_type)), std::int64_t(count) * row.quick_buy_price}};
}

void QuickBuyCell::ShowPurchase(std::uint32_t count) {
  const StdItem& row = *mdata->mItemData;
  const Items price = PriceOf(count);
  UpdateLabel(mItemName, Format("{0} × {1}", LParsed(row.item_name), count));
  UpdateLabel(mTotal, std::to_string(price[0].count), InkOfPrice(price));
  UpdateSprite(mCurrencyIcon, UICommonUtil::GetCurrencySpriteName(row.quick_buy_currency_type, false));
}

// ---- CashBuyAleart: the offer

void CashBuyAleart::LoadUI() {
  QuickBuyCell::LoadUI();
  need("BuyButton").click(this, &CashBuyAleart::OnCashbuy);
  mCount.Init(GetUIGameObject(RootObj, "CountControler"), {this, &CashBuyAleart::ShowPurchase});
  CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &CashBuyAleart::OnMoney};
}

void CashBuyAleart::OnMoney() {
  if (IsShown() && mdata) ShowPurchase(mCount.GetItemCount());
}

void CashBuyAleart::OnCashbuy(Ref<engine::Node>) {
  const std::uint32_t count = mCount.GetItemCount();
  if (CanPayOrShowSources(PriceOf(count))) onClickCash(mdata, count);
}

void CashBuyAleart::Init(std::shared_ptr<ItemData> idata) {
  const std::uint32_t owned = ItemManager::HowMany(idata->ItemStdID()), needed = idata->mItem.Num;
  const std::uint32_t missing = needed > owned ? needed - owned : 1;
  // The chosen number stays while other items arrive.
  const bool same = IsShown() && mdata == idata && mMissing == missing;
  mdata = std::move(idata);
  mMissing = missing;
  SetActive(true);
  mCount.ReloadDatas(kLargestOrder, same ? mCount.GetItemCount() : missing);
}

// ---- TwiceBuyAlert: the confirmation

void TwiceBuyAlert::LoadUI() {
  QuickBuyCell::LoadUI();
  need("OKButton").click(this, &TwiceBuyAlert::OnSureBuy);
  need("CancelButton").click(this, &TwiceBuyAlert::OnCancelBuy);
}

void TwiceBuyAlert::Init(std::shared_ptr<ItemData> idata, std::uint32_t count) {
  mdata = std::move(idata);
  buycount = count;
  SetActive(true);
  ShowPurchase(count);
  UICommonUtil::PlayAnimation(RootObj);
}

void TwiceBuyAlert::OnSureBuy(Ref<engine::Node>) {
  using namespace PROTO_ITEMPACK;
  answer.Send(TCM_ITEM_QUICKBUY{.ItemStdID = mdata->ItemStdID(), .Num = buycount});
  SetActive(false);
}
