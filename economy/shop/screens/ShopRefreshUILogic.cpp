/*
 * Adds a refreshable selection of goods to the common shop screen. Offers converts the goods into
 * the rows that the base class works with, ReloadDatas draws the refresh controls, and EverySecond
 * keeps the remaining time current. A click checks the refreshes left and the price before it
 * sends the request. Each of these looks the shop up again in ShopSurplus and copes with its
 * absence.
 */
#include "economy/shop/screens/ShopRefreshUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "economy/shop/screens/CommonItem.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "state/economy/shop/ShopSurplus.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

void ShopRefreshUILogic::LoadResource() {
  ShopCommonUILogic::LoadResource();
  need("RefreshButton").click(this, &ShopRefreshUILogic::OnClickRefreshButton);
  mRefreshing.Holds(Find<engine::Node>("RefreshButton"));
}

// The returned offers point into mRows, so they are valid only until the next call that finds the
// shop, which clears those rows.
std::vector<ShopUI::GoodsOffer> ShopRefreshUILogic::Offers() const {
  std::vector<ShopUI::GoodsOffer> offers;
  const ShopSurplus::Shop* shop = ShopSurplus::Ins().Of(Shop());
  if (!shop) return offers;
  mRows.clear();
  mRows.reserve(shop->items_list.size());  // no reallocation, since the offers point to the rows
  for (const ShopGoods::Goods& goods : shop->items_list) {
    const auto* row = GetMetaData<StdShopRefreshGroupItem>(goods.id);
    // Goods without a row in either table are left out, so there can be fewer offers than goods.
    const StdItem* item = row ? GetMetaData<StdItem>(row->itemID) : nullptr;
    if (!item) continue;
    StdShopCommonItem& common = mRows.emplace_back();
    common.id = row->id;
    common.shopID = std::int32_t(Shop());
    common.itemID = row->itemID;
    common.count = row->count;
    common.sumCount = row->sumCount;
    common.condition1 = row->condition1;
    common.param1 = row->param1;
    common.condition2 = row->condition2;
    common.param2 = row->param2;
    common.sign = row->sign;
    offers.push_back({goods, &common, item});
  }
  return offers;
}

void ShopRefreshUILogic::ReloadDatas() {
  ShopCommonUILogic::ReloadDatas();
  const ShopSurplus::Shop* shop = ShopSurplus::Ins().Of(Shop());
  UpdateActive("RefreshRow", shop != nullptr);
  if (!shop) return;
  constexpr int kNewGoods = 15;  // tween group
  // A change of either number counts as a new selection: going from 3 to 2 refreshes left plays
  // the tween even if the end time stays the same. The stored time is 0 before the first display,
  // which therefore plays nothing.
  const std::pair selection(shop->refresh_time, shop->refresh_count);
  if (const auto last = std::exchange(mSelection, selection); last.first && last != selection)
    UIHelper::PlayTweenWithGroup(Find<engine::Node>("GoodsView"), kNewGoods);
  // There are three cases: a free refresh, a paid one, or none left. Free wins over paid, so the
  // price and currency appear only when no free refresh is available but refresh_count is above 0.
  const bool free = ShopSurplus::HasFree(*shop), paid = !free && shop->refresh_count > 0;
  UpdateLabel("RefreshTip", free   ? Format(L("ID_Shop_ResidueFreeNum"), shop->free_count)
                            : paid ? Format(L("ID_Shop_ResidueRefreshNum"), shop->refresh_count)
                                   : L("ID_Shop_RefreshNumRunOutOf"));
  UIBase::UpdateLabel(Find<engine::Label>("RefreshText"), L(free ? "ID_ForFree" : "ID_BtnReflash"),
                      UICommonUtil::Ink(free || paid ? "text" : "dim"));
  UpdateActive("RefreshCurrency", paid);
  UpdateSprite("RefreshCurrency", UICommonUtil::GetCurrencySpriteName(int(shop->currency_type), false));
  UpdateActive("RefreshPrice", paid);
  UIBase::UpdateLabel(Find<engine::Label>("RefreshPrice"), std::to_string(shop->currency_count),
                      InkOfPrice({{MoneyItem(shop->currency_type), shop->currency_count}}));
  UpdateActive("RefreshRed", free && ShopSurplus::Ins().IsRed(Shop()));
  // Fills in the remaining time now instead of at the next tick.
  EverySecond();
}

void ShopRefreshUILogic::EverySecond() {
  ShopCommonUILogic::EverySecond();
  const ShopSurplus::Shop* shop = ShopSurplus::Ins().Of(Shop());
  // A missing shop gives 0 and a time already passed gives a negative number; both empty the
  // label.
  const std::int64_t left = shop ? std::int64_t(shop->refresh_time) - GlobalDatas::Datas().CurServerTime() : 0;
  UpdateLabel("RefreshTime",
              left > 0 ? Format(L("ID_ShopReflashDesc"), GameUtil::FormatTimerToStringClockFixed(left)) : "");
}

void ShopRefreshUILogic::OnClickRefreshButton() {
  const ShopSurplus::Shop* shop = ShopSurplus::Ins().Of(Shop());
  if (!shop) return;
  // This check comes first, so free_count cannot get round a refresh_count of 0.
  if (shop->refresh_count == 0) return UIHelper::ShowToast({L("ID_Shop_RefreshNumRunOutOf")});
  // With free refreshes left, the price is neither checked nor announced.
  if (shop->free_count == 0) {
    const Items price{{MoneyItem(shop->currency_type), shop->currency_count}};
    if (!CanPayOrShowSources(price)) return;
    Unseen::Pays(Find<engine::Node>("RefreshButton"), price, Unseen::Done(L("ID_BtnReflash")));
  }
  // The selection isn't changed here. New goods appear once ShopSurplus holds them and ReloadDatas
  // runs again.
  mRefreshing.Send(PROTO_SHOP::TCM_REFRESH_SHOP{.shop_id = Shop()});
}
