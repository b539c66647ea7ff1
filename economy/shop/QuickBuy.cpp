/*
 * Buys an item in two steps, each a cell that shows name, number and price through ShowPurchase.
 * CashBuyAleart lets the player choose the number and hands it to its callback. TwiceBuyAlert gets
 * item and number in Init and sends the request once they are confirmed. Both Inits set mdata
 * first, since the price is read from it.
 */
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
  need("ItemName", itemName_);
  need("Total", total_);
  need("CurrencyIcon", currencyIcon_);
  SetActive(false);  // until there is something to buy
}

Items QuickBuyCell::PriceOf(std::uint32_t count) const {
  const StdItem& row = *mdata->mItemData;
  // Widened before multiplying: 100,000 pieces at 50,000 cost 5,000,000,000, which doesn't fit in
  // 32 bits.
  return {{MoneyItem(std::uint32_t(row.quick_buy_currency_type)), std::int64_t(count) * row.quick_buy_price}};
}

void QuickBuyCell::ShowPurchase(std::uint32_t count) {
  const StdItem& row = *mdata->mItemData;
  const Items price = PriceOf(count);
  UpdateLabel(itemName_, Format("{0} × {1}", LParsed(row.item_name), count));
  UpdateLabel(total_, std::to_string(price[0].count), InkOfPrice(price));
  UpdateSprite(currencyIcon_, UICommonUtil::GetCurrencySpriteName(row.quick_buy_currency_type, false));
}

// ---- CashBuyAleart: the offer

void CashBuyAleart::LoadUI() {
  QuickBuyCell::LoadUI();
  need("BuyButton").click(this, &CashBuyAleart::OnCashbuy);
  count_.Init(GetUIGameObject(RootObj, "CountControler"), {this, &CashBuyAleart::ShowPurchase});
  CurrencyEvents::Ins().OnReceiveCurrencyupdate += {this, &CashBuyAleart::OnMoney};
}

void CashBuyAleart::OnMoney() {
  // The ink of the price depends on the player's money, so it is drawn again with the same number.
  if (IsShown() && mdata) ShowPurchase(count_.GetItemCount());
}

void CashBuyAleart::OnCashbuy(Ref<engine::Node>) {
  const std::uint32_t count = count_.GetItemCount();
  if (CanPayOrShowSources(PriceOf(count))) onClickCash_(mdata, count);
}

void CashBuyAleart::Init(std::shared_ptr<ItemData> idata) {
  const std::uint32_t owned = ItemManager::HowMany(idata->ItemStdID()), needed = idata->mItem.Num;
  // Needing 10 and owning 4 gives 6. The comparison keeps the unsigned difference from wrapping,
  // and the offer starts at 1 if nothing is missing.
  const std::uint32_t missing = needed > owned ? needed - owned : 1;
  // The chosen number stays while other items arrive.
  const bool same = IsShown() && mdata == idata && missing_ == missing;
  // Only now may mdata change, because `same` compares it with the new item and asks whether the
  // cell was already shown.
  mdata = std::move(idata);
  missing_ = missing;
  SetActive(true);
  count_.ReloadDatas(kLargestOrder, same ? count_.GetItemCount() : missing);
}

// ---- TwiceBuyAlert: the confirmation

void TwiceBuyAlert::LoadUI() {
  QuickBuyCell::LoadUI();
  need("OKButton").click(this, &TwiceBuyAlert::OnSureBuy);
  need("CancelButton").click(this, &TwiceBuyAlert::OnCancelBuy);
}

void TwiceBuyAlert::Init(std::shared_ptr<ItemData> idata, std::uint32_t count) {
  mdata = std::move(idata);
  buyCount_ = count;
  SetActive(true);
  ShowPurchase(count);
  UICommonUtil::PlayAnimation(RootObj);
}

void TwiceBuyAlert::OnSureBuy(Ref<engine::Node>) {
  using namespace PROTO_ITEMPACK;
  answer.Send(TCM_ITEM_QUICKBUY{.ItemStdID = mdata->ItemStdID(), .Num = buyCount_});
  SetActive(false);
}
